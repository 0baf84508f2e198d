#pragma once

#include <string>

// Small values that the device keeps between two runs of the game, in the file settings.json of the writable folder.
// Only the main thread may use these functions.
namespace engine::settings {

// Returns the text that is stored for the key, or the fallback if there is none.
std::string text(const std::string& key, const std::string& fallback = "");
// Returns the number that is stored for the key, or the fallback if there is none.
int integer(const std::string& key, int fallback = 0);

// Changes a value in memory. Only save() writes it to the file.
void set(const std::string& key, const std::string& value);
void set(const std::string& key, int value);

// Writes the file if a value has changed. The game calls this function when it pauses and when it ends.
void save();

}  // namespace engine::settings
