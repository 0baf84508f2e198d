#pragma once

#include <string>
#include <string_view>

// Counts and cuts texts in whole characters. A byte that belongs to no character counts as one of its own.
namespace engine::utf8 {

constexpr char32_t kBroken = 0xFFFD;

// The character that starts at `at`, which moves on to the next; kBroken for a byte that belongs to none.
char32_t next(std::string_view text, size_t& at);

int length(std::string_view text);
// Where the character of that number begins, counted from 0; the end of the text for those past it.
size_t position(std::string_view text, int character);
// The longest beginning of whole characters that fits into so many bytes.
std::string_view cut(std::string_view text, size_t bytes);

}  // namespace engine::utf8
