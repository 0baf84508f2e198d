/*
 * Writes two log entries when a HALVORN_CHECK condition is false, then returns so the macro yields
 * false.
 */
#include "Classes/Core/Assert.h"

#include "engine/Log.h"

namespace Halvorn {

void reportAssertion(const char* text, const char* file, const char* function, int line) {
  engine::log("Assert failed: %s", text);
  engine::log("%s function:%s line:%d", file, function, line);
}

}  // namespace Halvorn
