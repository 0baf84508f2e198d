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

// is_dir returns 0 for a directory, and 1 for a file.
bool isDirectory(const std::string& path) { return is_dir(path) == 0; }
bool isFile(const std::string& path) { return is_dir(path) == 1; }

// Returns the path of a file in the resource folder, or "" if the folder doesn't contain it.
std::string findResource(const std::string& name) {
  const std::string folder = RES_PATH.get();
  if (folder.empty()) return {};

  const std::string downloadedFile = folder + name;
  if (isFile(downloadedFile)) return downloadedFile;

  // Unpacked files can be in a subfolder "assets/", as in the app package.
  const std::string unpackedFile = folder + "assets/" + name;
  if (isFile(unpackedFile)) return unpackedFile;

  return {};
}

}  // namespace

// --- Resources ---

Shared<std::string> RES_PATH;

void setResPath(const std::string& path) { RES_PATH.set(withFinalSlash(path)); }

void installFileHooks() {
  engine::files::setPathHook(findResource);
  engine::files::setReadHook(getDecryptData);
}

std::optional<engine::Bytes> getFileData(const std::string& name) { return engine::files::read(name); }

// --- Directories ---

std::string withFinalSlash(std::string path) {
  if (!path.empty() && path.back() != '/') path += '/';
  return path;
}

void mkMultiDir(const std::string& path) {
  const std::string folder = path.substr(0, path.rfind('/') + 1);
  std::error_code ignored;  // callers notice a missing folder when they write the file
  fs::create_directories(folder, ignored);
}

int is_dir(const std::string& path) {
  std::error_code ignored;
  const fs::file_status status = fs::status(path, ignored);
  if (!fs::exists(status)) return -1;
  return fs::is_directory(status) ? 0 : 1;
}

int delete_dir(const std::string& path) {
  if (!isDirectory(path)) return -1;
  std::error_code error;
  fs::remove_all(path, error);
  return error ? -1 : 0;
}

// --- Texts and bytes ---

std::vector<std::string> splitString(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  size_t begin = 0;
  size_t end = text.find(separator);
  while (end != text.npos) {
    pieces.emplace_back(text.substr(begin, end - begin));
    begin = end + separator.size();
    end = text.find(separator, begin);
  }
  pieces.emplace_back(text.substr(begin));
  return pieces;
}

void string_replace(std::string& text, std::string_view from, std::string_view to) {
  if (from.empty()) return;
  size_t position = text.find(from);
  while (position != text.npos) {
    text.replace(position, from.size(), to);
    position = text.find(from, position + to.size());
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

void xorBytes(std::span<uint8_t> buffer, uint8_t value) {
  for (uint8_t& byte : buffer) {
    byte ^= value;
  }
}

// --- Time and geometry ---

void gettimeofday(timeval* time) {
  if (time) ::gettimeofday(time, nullptr);
}

double timesub(const timeval* later, const timeval* earlier) {
  if (!later || !earlier) return 0;
  const auto seconds = static_cast<double>(later->tv_sec - earlier->tv_sec);
  const auto microseconds = static_cast<double>(later->tv_usec - earlier->tv_usec);
  return seconds * 1000.0 + microseconds / 1000.0;
}

float distance(float x1, float y1, float x2, float y2) { return std::hypot(x2 - x1, y2 - y1); }

float getRadian(float x1, float y1, float x2, float y2) { return std::atan2(y2 - y1, x2 - x1); }

// --- Debug log ---

void enableLog(bool on) { s_bEnableLog = on; }

void log(const char* format, ...) {
  constexpr size_t kLongestLine = 16384;  // longer lines are cut
  if (!s_bEnableLog) return;

  char line[kLongestLine + 1];
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(line, sizeof line, format, arguments);
  va_end(arguments);
  engine::note("base debug info: %s", line);
}

}  // namespace VM::Util
