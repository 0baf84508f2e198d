#include "Classes/Core/Logger.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <utility>

#include "Classes/Core/Charset.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Format.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace Halvorn::Logger {
namespace {

std::mutex mutex;  // guards the file; a line is written whole under it
FILE* file = nullptr;

constexpr const char *kError = "[E]", *kFatal = "[F]";

std::string folder;
std::function<void(const char*)> showTrace;

int closeFile() { return file ? std::fclose(std::exchange(file, nullptr)) : 0; }

int writeLine(const char* tag, const char* format, va_list values) {
  char* text = nullptr;
  if (vasprintf(&text, format, values) < 0) return -1;
  const std::unique_ptr<char, decltype(&std::free)> owner(text, std::free);
  {
    const std::scoped_lock lock(mutex);
    if (!file) return -1;
    std::fprintf(file, "%s%s\n", tag, text);
    std::fflush(file);
  }
  if (tag == kError || tag == kFatal) engine::log("%s", text);
  return 0;
}

}  // namespace

void setFolder(const std::string& newFolder) { folder = newFolder; }

int initializeLogger(int) {
  const std::string path = (folder.empty() ? engine::files::writablePath() : folder) + g_ConfigFile[2];
  const std::scoped_lock lock(mutex);
  closeFile();
  file = std::fopen(path.c_str(), "ab");
  // A new file starts with the byte-order mark of UTF-8.
  if (file && std::fseek(file, 0, SEEK_END) == 0 && std::ftell(file) == 0) std::fputs("\xEF\xBB\xBF", file);
  return 1;
}

int uninitializeLogger() {
  const std::scoped_lock lock(mutex);
  return closeFile();
}

#define HALVORN_LOG_WRITER(name, tag)                  \
  int name(const char* format, ...) {                  \
    va_list values;                                    \
    va_start(values, format);                          \
    const int result = writeLine(tag, format, values); \
    va_end(values);                                    \
    return result;                                     \
  }
HALVORN_LOG_WRITER(LogTrace, "[T]")
HALVORN_LOG_WRITER(LogDebug, "[D]")
HALVORN_LOG_WRITER(LogInfo, "[I]")
HALVORN_LOG_WRITER(LogWarn, "[W]")
HALVORN_LOG_WRITER(LogError, kError)
HALVORN_LOG_WRITER(LogFatal, kFatal)
#undef HALVORN_LOG_WRITER

void LogTraceScreen(const char* text) {
  static int lines = 0;
  const std::string line = formatText("Log Info: Tips::[%d]{_%s_}", lines++, text);
  if (showTrace) showTrace(std::string(utf8_prefix(line, 127)).c_str());
}

void setTraceScreen(std::function<void(const char*)> show) { showTrace = std::move(show); }

}  // namespace Halvorn::Logger
