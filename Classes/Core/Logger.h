#pragma once

namespace Halvorn {

// The game's own log, "game.log" in the writable folder: one line a call, written whole from any thread.
// Before initializeLogger and after uninitializeLogger every writer does nothing and returns -1.
namespace Logger {

int initializeLogger(const char* ignored = nullptr);
int uninitializeLogger();

int LogTrace(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogDebug(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogInfo(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogWarn(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogError(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogFatal(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Shows the text on the director's debug line; writes nothing to the file.
void LogTraceScreen(const char* text);

}  // namespace Logger
}  // namespace Halvorn
