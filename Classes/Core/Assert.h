#pragma once

namespace Halvorn {

// Logs "Assert failed: %s" and "%s function:%s line:%d"; the program goes on.
void reportAssertion(const char* text, const char* file, const char* function, int line);

}  // namespace Halvorn

// A check that must not stop the game: a failure is logged, and the caller returns something harmless.
//   if (!HALVORN_CHECK(index < size, "index out of range")) return nullptr;
#define HALVORN_CHECK(condition, text) \
  ((condition) ? true : (::Halvorn::reportAssertion(text, __FILE__, __func__, __LINE__), false))
