#pragma once

namespace Halvorn {

// Logs a failed check, and where it is in the code. The program continues.
void reportAssertion(const char* text, const char* file, const char* function, int line);

}  // namespace Halvorn

// Returns whether the condition is true. If not, logs the text. The game must continue even then, so the caller returns
// a harmless value:
//
//   if (!HALVORN_CHECK(index < size, "index out of range")) return nullptr;
#define HALVORN_CHECK(condition, text) \
  ((condition) ? true : (::Halvorn::reportAssertion(text, __FILE__, __func__, __LINE__), false))
