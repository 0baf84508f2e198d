#pragma once

namespace Halvorn {

// Logs a failed check with its place in the code. The program continues.
void reportAssertion(const char* text, const char* file, const char* function, int line);

}  // namespace Halvorn

// Checks a condition whose failure must not stop the game. Returns whether the condition is true. If it is false, logs
// the text. The caller then returns a harmless value:
//
//   if (!HALVORN_CHECK(index < size, "index out of range")) return nullptr;
#define HALVORN_CHECK(condition, text) \
  ((condition) ? true : (::Halvorn::reportAssertion(text, __FILE__, __func__, __LINE__), false))
