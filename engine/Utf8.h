#pragma once

#include <string>
#include <string_view>

// Functions that treat a UTF-8 text as a sequence of characters. A byte that belongs to no valid character counts as a
// character of its own.
namespace engine::utf8 {

constexpr char32_t kReplacementCharacter = 0xFFFD;  // stands for an invalid byte

// Returns the character at the byte index `at`, and moves `at` to the next character. If no valid character begins
// there, returns kReplacementCharacter and moves `at` by one byte.
char32_t readCharacter(std::string_view text, size_t& at);

// Returns the number of characters.
int characterCount(std::string_view text);

// Returns the byte index at which a character begins. `character` is its number, from 0. Returns the size of the text
// if the text has fewer characters.
size_t byteIndexOf(std::string_view text, int character);

// Returns the beginning of the text: as many whole characters as fit into `bytes`.
std::string_view truncated(std::string_view text, size_t bytes);

}  // namespace engine::utf8
