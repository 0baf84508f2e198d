#pragma once

#include <string>

namespace Halvorn {

// Address of the next UTF-8 character: as far on as the lead byte says, but never past the end of the text.
const char* utf8_next_char(const char* text);

// Broken sequences are left out of the result.
std::u32string ConvertUtf8ToUnicode(const char* text);
std::string ConvertUnicodeToUtf8(const char32_t* text);

// Conversions in the process's locale, which initializeCharset makes the Chinese one. At most `size` characters are
// written, and a terminator only where there is room; the result is their count, or -1 for an invalid text.
void initializeCharset();
// Nobody calls these two yet.
int appAnsiToUnicode(wchar_t* target, const char* source, int size);
int appUnicodeToAnsi(char* target, const wchar_t* source, int size);

}  // namespace Halvorn
