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

std::mutex mutex;  // guards the file; a line is written whole under it
FILE* file = nullptr;

enum class Level { Notice, Trace, Debug, Info, Warn, Error, Fatal };
constexpr const char* kTags[] = {"[N]", "[T]", "[D]", "[I]", "[W]", "[E]", "[F]"};

std::atomic<bool> isDetailed = true;
bool isDetail(Level level) { return level == Level::Trace || level == Level::Debug || level == Level::Info; }

std::string clock() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  char text[32];
  return {text, std::strftime(text, sizeof text, "%F %T ", localtime_r(&now, &local))};
}

std::string folder;
std::function<void(const char*)> showTrace;

// A new file starts with the byte-order mark of UTF-8.
void markNew() {
  if (std::fseek(file, 0, SEEK_END) == 0 && std::ftell(file) == 0) std::fputs("\xEF\xBB\xBF", file);
}

int closeFile() { return file ? std::fclose(std::exchange(file, nullptr)) : 0; }

int writeLine(Level level, const char* text) {
  // What is worth a line can be up to others. Beyond this the log begins anew, and never fills the disk.
  constexpr long kLargest = 8 << 20;
  const std::scoped_lock lock(mutex);
  if (!file) return -1;
  if (isDetail(level) && !isDetailed) return 0;
  if (std::ftell(file) > kLargest && ftruncate(fileno(file), 0) == 0) markNew();
  const std::string time = level == Level::Notice ? clock() : "";
  std::fprintf(file, "%s%s%s\n", kTags[static_cast<size_t>(level)], time.c_str(), text);
  std::fflush(file);
  return 0;
}

int writeLine(Level level, const char* format, va_list values) {
  char* text = nullptr;
  if (vasprintf(&text, format, values) < 0) return -1;
  const std::unique_ptr<char, decltype(&std::free)> owner(text, std::free);
  const int result = writeLine(level, text);
  if (result == 0 && (level == Level::Error || level == Level::Fatal)) engine::logShownOnly(text);
  return result;
}

}  // namespace

void setFolder(const std::string& newFolder) { folder = newFolder; }

int initializeLogger(int) {
  const std::string path = (folder.empty() ? engine::files::writablePath() : folder) + g_ConfigFile[2];
  // Failed checks and faults of the content, too.
  engine::setFaultSink([](const std::string& line) { writeLine(Level::Error, line.c_str()); });
  const std::scoped_lock lock(mutex);
  closeFile();
  file = std::fopen(path.c_str(), "ab");
  if (file) markNew();
  return 1;
}

int uninitializeLogger() {
  const std::scoped_lock lock(mutex);
  return closeFile();
}

void setDetailed(bool detailed) { isDetailed = detailed; }

#define HALVORN_LOG_WRITER(level)                               \
  int Log##level(const char* format, ...) {                     \
    va_list values;                                             \
    va_start(values, format);                                   \
    const int result = writeLine(Level::level, format, values); \
    va_end(values);                                             \
    return result;                                              \
  }
HALVORN_LOG_WRITER(Notice)
HALVORN_LOG_WRITER(Trace)
HALVORN_LOG_WRITER(Debug)
HALVORN_LOG_WRITER(Info)
HALVORN_LOG_WRITER(Warn)
HALVORN_LOG_WRITER(Error)
HALVORN_LOG_WRITER(Fatal)
#undef HALVORN_LOG_WRITER

void LogTraceScreen(const char* text) {
  static int lines = 0;
  const std::string line = formatText("Log Info: Tips::[%d]{_%s_}", lines++, text);
  if (showTrace) showTrace(std::string(engine::utf8::cut(line, 127)).c_str());
}

void setTraceScreen(std::function<void(const char*)> show) { showTrace = std::move(show); }

}  // namespace Halvorn::Logger
