#pragma once

#include <string>

// Small values that the device keeps between two runs of the game, in the file settings.json of the writable folder.
// Only the main thread may use these functions.
namespace engine::settings {

// Return the value of the key, or the fallback if there is none.
std::string text(const std::string& key, const std::string& fallback = "");
int integer(const std::string& key, int fallback = 0);

// Change a value in memory.
void set(const std::string& key, const std::string& value);
void set(const std::string& key, int value);

// Writes the file if a value has changed. This also happens when the game pauses or ends.
void save();

}  // namespace engine::settings
