#pragma once

#include <functional>
#include <string>

namespace engine {

// --- Writing ---
//
// These functions write a line to the *debug log*, which is standard error unless a test has replaced it. Any thread
// may call them.

// Reports a fault.
void log(const char* format, ...) __attribute__((format(printf, 1, 2)));
// Reports an ordinary event, which isn't a fault.
void note(const char* format, ...) __attribute__((format(printf, 1, 2)));
// Reports a fault that is already in the game's log file. So this function doesn't pass the line to the fault sink,
// which would write it to that file again.
void writeToDebugLog(const std::string& line);

// --- Sinks ---

// Function that receives lines of the log. It must not log anything itself, because that would cause a deadlock.
using LogSink = std::function<void(const std::string& line)>;

// Replaces the debug log, for tests. An empty sink restores standard error. Returns the former sink.
LogSink setLogSink(LogSink sink);
// Sets a sink that receives all faults, in addition to the debug log. The game writes them to its log file, because
// nobody keeps the debug log of a phone.
void setFaultSink(LogSink sink);
// Sets a sink that receives the notes instead of the debug log, which then contains only faults.
void setNoteSink(LogSink sink);

}  // namespace engine
