#include "vmlib/Util.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <filesystem>

#include "engine/Log.h"
#include "vmlib/Protection.h"

namespace VM::Util {
namespace {

namespace fs = std::filesystem;

std::atomic<bool> s_bEnableLog = false;

// A downloaded copy lies in the resource folder itself, an unpacked one may lie where the package keeps it.
std::string resourcePath(const std::string& name) {
  const std::string folder = RES_PATH.get();
  if (folder.empty()) return {};
  for (const char* inside : {"", "assets/"}) {
    if (std::string path = folder + inside + name; is_dir(path) == 1) return path;
  }
  return {};
}

}  // namespace

Shared<std::string> RES_PATH;

void setResPath(const std::string& path) { RES_PATH.set(folderName(path)); }

std::string folderName(std::string path) {
  if (!path.empty() && path.back() != '/') path += '/';
  return path;
}

void connectToEngine() {
  engine::files::setPathHook(resourcePath);
  engine::files::setReadHook(getDecryptData);
}

std::optional<engine::Bytes> getFileData(const std::string& name) { return engine::files::read(name); }

void mkMultiDir(const std::string& path) {
  std::error_code ignored;  // whoever writes there will notice
  fs::create_directories(path.substr(0, path.rfind('/') + 1), ignored);
}

int is_dir(const std::string& path) {
  std::error_code ignored;
  const fs::file_status status = fs::status(path, ignored);
  if (!fs::exists(status)) return -1;
  return fs::is_directory(status) ? 0 : 1;
}

int delete_dir(const std::string& path) {
  if (is_dir(path) != 0) return -1;
  std::error_code error;
  fs::remove_all(path, error);
  return error ? -1 : 0;
}

std::vector<std::string> splitString(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  size_t start = 0;
  for (size_t end; (end = text.find(separator, start)) != text.npos; start = end + separator.size()) {
    pieces.emplace_back(text.substr(start, end - start));
  }
  pieces.emplace_back(text.substr(start));
  return pieces;
}

void string_replace(std::string& text, std::string_view from, std::string_view to) {
  if (from.empty()) return;
  for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) {
    text.replace(at, from.size(), to);
  }
}

void toUpper(char* text) {
  for (; *text; ++text) {
    if (*text >= 'a' && *text <= 'z') *text -= 'a' - 'A';
  }
}

void toLower(char* text) {
  for (; *text; ++text) {
    if (*text >= 'A' && *text <= 'Z') *text += 'a' - 'A';
  }
}

void gettimeofday(timeval* time) {
  if (time) ::gettimeofday(time, nullptr);
}

double timesub(const timeval* later, const timeval* earlier) {
  if (!later || !earlier) return 0;
  return static_cast<double>(later->tv_sec - earlier->tv_sec) * 1000.0 +
         static_cast<double>(later->tv_usec - earlier->tv_usec) / 1000.0;
}

float distance(float x1, float y1, float x2, float y2) { return std::hypot(x2 - x1, y2 - y1); }

float getRadian(float x1, float y1, float x2, float y2) { return std::atan2(y2 - y1, x2 - x1); }

void xorBytes(std::span<uint8_t> buffer, uint8_t value) {
  for (uint8_t& byte : buffer) {
    byte ^= value;
  }
}

void enableLog(bool on) { s_bEnableLog = on; }

void log(const char* format, ...) {
  if (!s_bEnableLog) return;
  char text[16385];
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(text, sizeof text, format, arguments);
  va_end(arguments);
  engine::note("base debug info: %s", text);
}

}  // namespace VM::Util
