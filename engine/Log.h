#pragma once

#include <functional>
#include <string>

namespace engine {

// One line to the platform's debug log (standard error on the desktop). Safe from any thread. What is wrong goes
// through `log`; a `note` only tells what the game is doing.
void log(const char* format, ...) __attribute__((format(printf, 1, 2)));
void note(const char* format, ...) __attribute__((format(printf, 1, 2)));
// As `log`, for who has kept the line himself: the fault sink does not hear of it.
void logShownOnly(const std::string& line);

// Sends the lines to the sink instead, for tests; an empty sink restores the default. Returns the former one.
using LogSink = std::function<void(const std::string& line)>;
LogSink setLogSink(LogSink sink);
// Hears of what is wrong, besides whoever shows it: on a phone nobody keeps the platform's log.
void setFaultSink(LogSink sink);
// Keeps the notes apart from what is wrong. Without such a sink they go the same way.
void setNoteSink(LogSink sink);

}  // namespace engine
