#pragma once

#include <string>

namespace Halvorn {

// --- UTF-8

// Returns the address of the next character. `text` must not be at its end. A character that is cut off ends with the
// text.
const char* utf8_next_char(const char* text);

// These functions convert a text from or to UTF-8. They skip bytes and numbers that stand for no character.
std::u32string ConvertUtf8ToUnicode(const char* text);
std::string ConvertUnicodeToUtf8(const char32_t* text);

// --- The process's locale. Nobody calls these yet.

// Sets the Chinese locale.
void initializeCharset();

// These functions convert a text from or to the charset of the locale. They write at most `size` characters, and a
// final zero only if there is room for it. They return the number of characters without the zero, or -1 if the text is
// invalid.
int appAnsiToUnicode(wchar_t* target, const char* source, int size);
int appUnicodeToAnsi(char* target, const wchar_t* source, int size);

}  // namespace Halvorn
