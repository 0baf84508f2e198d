#pragma once

#include <functional>
#include <string>

namespace Halvorn {

// The game's own log, "game.log": one line a call, written whole from any thread. Errors go to the platform's debug
// log, too, which is the terminal on the desktop; and what the engine and failed checks tell there stands here. Before
// initializeLogger and after uninitializeLogger every writer does nothing and returns -1.
namespace Logger {

// The folder of the log, with its final '/', when it is not the writable one.
void setFolder(const std::string& folder);

int initializeLogger(int ignored = 1);
int uninitializeLogger();

// One readable line for what matters to who has to help a player, with the time.
int LogNotice(const char* format, ...) __attribute__((format(printf, 1, 2)));

// What only who looks for a fault wants to know: written when the log is asked for details, which it is at first.
void setDetailed(bool detailed);
int LogTrace(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogDebug(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogInfo(const char* format, ...) __attribute__((format(printf, 1, 2)));

int LogWarn(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogError(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogFatal(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Shows a numbered line with the text on the screen; writes nothing to the file. Main thread.
void LogTraceScreen(const char* text);
void setTraceScreen(std::function<void(const char* line)> show);

}  // namespace Logger
}  // namespace Halvorn
