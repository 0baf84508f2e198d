#pragma once

#include <string>

// Small values that stay on the device between runs, kept in one file of the writable folder. Main thread.
namespace engine::settings {

std::string text(const std::string& key, const std::string& fallback = "");
int integer(const std::string& key, int fallback = 0);

void set(const std::string& key, const std::string& value);
void set(const std::string& key, int value);

// Writes what changed; also done by the director when the game pauses and ends.
void save();

}  // namespace engine::settings
