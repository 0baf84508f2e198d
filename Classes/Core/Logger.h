#pragma once

#include <functional>
#include <string>

namespace Halvorn {

// The game's own log, the file "game.log". Each call writes one line. Any thread may write.
//
// There is also the engine's debug log (engine/Log.h), which is the terminal on the desktop. Errors go to both logs, as
// do the faults that the engine and HALVORN_CHECK report.
namespace Logger {

// --- Opening and closing

// Sets the folder of the log, with a final '/'. By default, it is the writable folder.
void setFolder(const std::string& folder);

// Opens the log, and ignores the argument. Returns 1 even if the file can't be opened.
int initializeLogger(int ignored = 1);
// Closes the log. Returns 0 for success.
int uninitializeLogger();

// --- Writing. The functions that begin with Log return 0, or -1 if the log isn't open.

// Writes a line with the time. Notices say in plain words what has happened, for the support staff who help a player.
int LogNotice(const char* format, ...) __attribute__((format(printf, 1, 2)));

// These functions write *details*, which are only for developers.
int LogTrace(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogDebug(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogInfo(const char* format, ...) __attribute__((format(printf, 1, 2)));
// Sets whether details are written. By default, they are.
void setDetailed(bool detailed);

int LogWarn(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogError(const char* format, ...) __attribute__((format(printf, 1, 2)));
int LogFatal(const char* format, ...) __attribute__((format(printf, 1, 2)));

// --- Lines on the screen. Main thread only.

// Sets the function that shows a line on the screen.
void setTraceScreen(std::function<void(const char* line)> show);
// Shows the text as a numbered line on the screen, and writes nothing to the log. Nobody calls it yet.
void LogTraceScreen(const char* text);

}  // namespace Logger
}  // namespace Halvorn
