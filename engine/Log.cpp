/*
 * Formats messages and passes the lines to replaceable sinks. Faults go to the debug log and also
 * to the fault sink, while notes go to the note sink or, without one, to the debug log. One mutex
 * covers both the sinks and the writing, so lines from several threads don't mix.
 */
#include "engine/Log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <utility>

namespace engine {
namespace {

std::mutex mutex;  // guards the three sinks
LogSink logSink;
LogSink faultSink;
LogSink noteSink;

std::string formatLine(const char* format, va_list arguments) {
  char* text = nullptr;
  const int length = vasprintf(&text, format, arguments);
  // If formatting fails, the bare format string is still logged. `text` is not freed then, because
  // its content is undefined.
  if (length < 0) return format;
  const std::string line(text, static_cast<size_t>(length));
  free(text);
  return line;
}

// The caller must hold the mutex.
void writeLine(const std::string& line) {
  if (logSink) {
    logSink(line);
  } else {
    std::fprintf(stderr, "%s\n", line.c_str());
  }
}

}  // namespace

void log(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const std::string line = formatLine(format, arguments);
  va_end(arguments);

  const std::scoped_lock lock(mutex);
  writeLine(line);
  if (faultSink) faultSink(line);
}

void note(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const std::string line = formatLine(format, arguments);
  va_end(arguments);

  const std::scoped_lock lock(mutex);
  if (noteSink) {
    noteSink(line);
  } else {
    writeLine(line);
  }
}

void writeToDebugLog(const std::string& line) {
  const std::scoped_lock lock(mutex);
  writeLine(line);
}

LogSink setLogSink(LogSink sink) {
  const std::scoped_lock lock(mutex);
  return std::exchange(logSink, std::move(sink));
}

void setFaultSink(LogSink sink) {
  const std::scoped_lock lock(mutex);
  faultSink = std::move(sink);
}

void setNoteSink(LogSink sink) {
  const std::scoped_lock lock(mutex);
  noteSink = std::move(sink);
}

}  // namespace engine
