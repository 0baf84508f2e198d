#include "engine/Log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <utility>

namespace engine {
namespace {
std::mutex mutex;
LogSink sink;
}  // namespace

void log(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  char* text = nullptr;
  const int length = vasprintf(&text, format, arguments);
  va_end(arguments);
  if (length < 0) return;
  const std::string line(text, static_cast<size_t>(length));
  free(text);

  const std::scoped_lock lock(mutex);
  if (sink) {
    sink(line);
  } else {
    std::fprintf(stderr, "%s\n", line.c_str());
  }
}

LogSink setLogSink(LogSink newSink) {
  const std::scoped_lock lock(mutex);
  return std::exchange(sink, std::move(newSink));
}

}  // namespace engine
