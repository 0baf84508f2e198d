#include "Classes/Core/Logger.h"

#include <unistd.h>

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <memory>
#include <mutex>
#include <utility>

#include "Classes/Core/Config.h"
#include "Classes/Core/Format.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Utf8.h"

namespace Halvorn::Logger {
namespace {

enum class Level { Notice, Trace, Debug, Info, Warn, Error, Fatal };
constexpr const char* kTags[] = {"[N]", "[T]", "[D]", "[I]", "[W]", "[E]", "[F]"};

std::string folder;
std::atomic<bool> writesDetails = true;
std::function<void(const char*)> showLine;

std::mutex fileMutex;  // guards `file`
FILE* file = nullptr;  // null while the log is closed

bool isDetail(Level level) { return level == Level::Trace || level == Level::Debug || level == Level::Info; }

std::string currentTime() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char text[32];
  const size_t length = std::strftime(text, sizeof text, "%F %T ", &local);
  return {text, length};
}

// Writes the byte-order mark of UTF-8 if the file is empty. The caller has locked the mutex.
void writeByteOrderMarkIfEmpty() {
  const bool isAtEnd = std::fseek(file, 0, SEEK_END) == 0;
  const bool isEmpty = isAtEnd && std::ftell(file) == 0;
  if (isEmpty) std::fputs("\xEF\xBB\xBF", file);
}

// Closes the file if it is open. Returns 0 for success. The caller has locked the mutex.
int closeFile() {
  if (!file) return 0;
  FILE* closing = std::exchange(file, nullptr);
  return std::fclose(closing);
}

int writeLine(Level level, const char* text) {
  // A log that is larger than this is emptied. Otherwise, a server could fill the disk with broken messages, each of
  // which causes a line.
  constexpr long kMaxFileSize = 8 << 20;  // bytes

  const std::scoped_lock lock(fileMutex);
  if (!file) return -1;
  if (isDetail(level) && !writesDetails) return 0;

  if (std::ftell(file) > kMaxFileSize) {
    const bool isEmptied = ftruncate(fileno(file), 0) == 0;
    if (isEmptied) writeByteOrderMarkIfEmpty();
  }
  const std::string time = level == Level::Notice ? currentTime() : "";
  std::fprintf(file, "%s%s%s\n", kTags[static_cast<size_t>(level)], time.c_str(), text);
  std::fflush(file);
  return 0;
}

int formatAndWriteLine(Level level, const char* format, va_list values) {
  char* text = nullptr;
  if (vasprintf(&text, format, values) < 0) return -1;
  const std::unique_ptr<char, decltype(&std::free)> owner(text, std::free);

  const int result = writeLine(level, text);
  const bool isWritten = result == 0;
  const bool isError = level == Level::Error || level == Level::Fatal;
  // engine::log() would write the line to the file again, so this calls writeToDebugLog().
  if (isWritten && isError) engine::writeToDebugLog(text);
  return result;
}

}  // namespace

// --- Opening and closing

void setFolder(const std::string& newFolder) { folder = newFolder; }

int initializeLogger(int) {
  const std::string logFolder = folder.empty() ? engine::files::writablePath() : folder;
  const std::string path = logFolder + kLogFile;

  // This must come before the mutex is locked: setFaultSink() can wait for a thread that reports a fault, and that
  // thread waits for the mutex.
  const auto writeFault = [](const std::string& line) { writeLine(Level::Error, line.c_str()); };
  engine::setFaultSink(writeFault);

  const std::scoped_lock lock(fileMutex);
  closeFile();
  file = std::fopen(path.c_str(), "ab");
  if (file) writeByteOrderMarkIfEmpty();
  return 1;
}

int uninitializeLogger() {
  const std::scoped_lock lock(fileMutex);
  return closeFile();
}

// --- Writing

void setDetailed(bool detailed) { writesDetails = detailed; }

#define HALVORN_LOG_FUNCTION(level)                                      \
  int Log##level(const char* format, ...) {                              \
    va_list values;                                                      \
    va_start(values, format);                                            \
    const int result = formatAndWriteLine(Level::level, format, values); \
    va_end(values);                                                      \
    return result;                                                       \
  }
HALVORN_LOG_FUNCTION(Notice)
HALVORN_LOG_FUNCTION(Trace)
HALVORN_LOG_FUNCTION(Debug)
HALVORN_LOG_FUNCTION(Info)
HALVORN_LOG_FUNCTION(Warn)
HALVORN_LOG_FUNCTION(Error)
HALVORN_LOG_FUNCTION(Fatal)
#undef HALVORN_LOG_FUNCTION

// --- Lines on the screen

void setTraceScreen(std::function<void(const char*)> show) { showLine = std::move(show); }

void LogTraceScreen(const char* text) {
  constexpr size_t kMaxLineLength = 127;  // in bytes; the screen has no room for more
  static int nextNumber = 0;

  const std::string line = formatText("Log Info: Tips::[%d]{_%s_}", nextNumber, text);
  ++nextNumber;
  if (showLine) showLine(std::string(engine::utf8::truncated(line, kMaxLineLength)).c_str());
}

}  // namespace Halvorn::Logger
