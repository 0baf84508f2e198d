#pragma once

#include <string>
#include <string_view>

// Functions that treat UTF-8 text as a series of characters. A byte that belongs to no valid character counts as a
// character of its own.
namespace engine::utf8 {

constexpr char32_t kBroken = 0xFFFD;  // Unicode's replacement character

// Returns the character that begins at byte `at`, and moves `at` to the next one. If no valid character begins there,
// returns kBroken and moves `at` by one byte.
char32_t next(std::string_view text, size_t& at);

// Returns the number of characters.
int length(std::string_view text);

// Returns the index of a character's first byte; `character` counts from 0. If the text is too short for this
// character, returns the text's size.
size_t position(std::string_view text, int character);

// Returns the beginning of the text, with as many whole characters as fit into `bytes`.
std::string_view cut(std::string_view text, size_t bytes);

}  // namespace engine::utf8
