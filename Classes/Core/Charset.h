#pragma once

#include <string>

namespace Halvorn {

// --- UTF-8

// Returns the address of the next character, or the end of the text. `text` must not be empty.
const char* utf8_next_char(const char* text);

// Converts UTF-8 to code points. Skips invalid bytes.
std::u32string ConvertUtf8ToUnicode(const char* text);
// Converts code points to UTF-8. Skips numbers above 0x10FFFF, the highest code point.
std::string ConvertUnicodeToUtf8(const char32_t* text);

// --- The process's locale. Nobody calls these yet.

// Sets the locale to Chinese.
void initializeCharset();

// These functions convert a text from the charset of the locale to wide characters, and back. `size` is the number of
// elements in `target`. The functions write a final zero only if there is room for it. They return the number of
// written elements without the zero, or -1 if the text is invalid.
int appAnsiToUnicode(wchar_t* target, const char* source, int size);
int appUnicodeToAnsi(char* target, const wchar_t* source, int size);

}  // namespace Halvorn
