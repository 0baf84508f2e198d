#pragma once

#include <functional>
#include <string>

namespace engine {

// These functions write a line to the debug log, which is standard error unless a test has replaced it. Any thread may
// call them.

// Reports a fault.
void log(const char* format, ...) __attribute__((format(printf, 1, 2)));
// Reports what the game is doing.
void note(const char* format, ...) __attribute__((format(printf, 1, 2)));
// Reports a fault that the caller has already written to the game's log file. So the fault sink doesn't receive it.
void logShownOnly(const std::string& line);

// Receives lines of the log. A sink must not write to the log itself, because the log is locked meanwhile.
using LogSink = std::function<void(const std::string& line)>;

// Replaces the debug log, for tests. An empty sink restores standard error. Returns the former sink.
LogSink setLogSink(LogSink sink);
// Sets a sink that also receives all faults. The game writes them to its log file, because nobody keeps the debug log
// of a phone.
void setFaultSink(LogSink sink);
// Sets a sink that receives the notes in place of the debug log. Without it they go to the debug log, too.
void setNoteSink(LogSink sink);

}  // namespace engine
