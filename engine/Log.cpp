#include "engine/Log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <utility>

namespace engine {
namespace {

std::mutex mutex;
LogSink logSink, noteSink;

void write(const LogSink& first, const LogSink& second, const char* format, va_list arguments) {
  char* text = nullptr;
  const int length = vasprintf(&text, format, arguments);
  if (length < 0) return;
  const std::string line(text, static_cast<size_t>(length));
  free(text);

  const std::scoped_lock lock(mutex);
  if (const LogSink& sink = first ? first : second) {
    sink(line);
  } else {
    std::fprintf(stderr, "%s\n", line.c_str());
  }
}

}  // namespace

void log(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  write(logSink, {}, format, arguments);
  va_end(arguments);
}

void note(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  write(noteSink, logSink, format, arguments);
  va_end(arguments);
}

LogSink setLogSink(LogSink sink) {
  const std::scoped_lock lock(mutex);
  return std::exchange(logSink, std::move(sink));
}

void setNoteSink(LogSink sink) {
  const std::scoped_lock lock(mutex);
  noteSink = std::move(sink);
}

}  // namespace engine
