#include "engine/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>
#include <mutex>

#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine::files {
namespace {

struct State {
  std::string writable = std::filesystem::current_path().string() + "/";
  std::vector<std::string> roots;
  PathHook pathHook;
  ReadHook readHook;
};

std::mutex mutex;
// Replaced as a whole, so that a reader on another thread keeps the state it started with.
std::shared_ptr<const State> current = std::make_shared<State>();

std::shared_ptr<const State> state() {
  const std::scoped_lock lock(mutex);
  return current;
}

template <class Change>
void change(Change apply) {
  const std::scoped_lock lock(mutex);
  auto next = std::make_shared<State>(*current);
  apply(*next);
  current = std::move(next);
}

std::string folderName(std::string folder) {
  if (!folder.empty() && folder.back() != '/') folder += '/';
  return folder;
}

bool isFile(const std::string& path) {
  struct stat status{};
  return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

struct Close {
  void operator()(FILE* file) const { std::fclose(file); }
};

std::optional<Bytes> readPath(const std::string& path) {
  const std::unique_ptr<FILE, Close> file(std::fopen(path.c_str(), "rb"));
  struct stat status{};
  if (!file || fstat(fileno(file.get()), &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
  Bytes bytes(static_cast<size_t>(status.st_size));
  bytes.resize(std::fread(bytes.data(), 1, bytes.size(), file.get()));
  if (std::ferror(file.get())) return std::nullopt;
  return bytes;
}

}  // namespace

std::string writablePath() { return state()->writable; }
void setWritablePath(const std::string& folder) {
  change([&](State& s) { s.writable = folderName(std::filesystem::absolute(folder)); });
}

void setRoots(std::vector<std::string> folders) {
  // Absolute, because a path that was found may be looked up once more.
  for (std::string& folder : folders) {
    folder = folderName(std::filesystem::current_path() / folder);
  }
  change([&](State& s) { s.roots = std::move(folders); });
}

void setPathHook(PathHook hook) {
  change([&](State& s) { s.pathHook = std::move(hook); });
}
void setReadHook(ReadHook hook) {
  change([&](State& s) { s.readHook = std::move(hook); });
}

std::string fullPath(const std::string& name) {
  if (name.empty()) return {};
  if (name.front() == '/') return name;
  const auto now = state();
  if (now->pathHook) {
    if (std::string path = now->pathHook(name); !path.empty()) return path;
  }
  return installedPath(name);
}

std::string installedPath(const std::string& name) {
  const auto now = state();
  for (const std::string& root : now->roots) {
    if (std::string path = root + name; isFile(path)) return path;
  }
  return {};
}

bool exists(const std::string& name) {
  const std::string path = fullPath(name);
  return !path.empty() && isFile(path);
}

std::optional<Bytes> read(const std::string& name, Form form) {
  const std::string path = fullPath(name);
  if (path.empty()) return std::nullopt;
  std::optional<Bytes> bytes = readPath(path);
  const auto now = state();
  if (bytes && form == Form::Restored && now->readHook) return now->readHook(std::move(*bytes));
  return bytes;
}

std::optional<std::string> readText(const std::string& name) {
  const std::optional<Bytes> bytes = read(name);
  if (!bytes) return std::nullopt;
  return std::string(bytes->begin(), bytes->end());
}

std::optional<std::string> replaceDamaged(const std::string& name) {
  const auto now = state();
  const std::string downloaded = now->pathHook ? now->pathHook(name) : "";
  if (downloaded.empty() || unlink(downloaded.c_str()) != 0) return std::nullopt;
  log("%s: damaged, and removed", downloaded.c_str());
  return readText(name);
}

bool write(const std::string& path, const void* data, size_t size, Readers readers) {
  static std::atomic<unsigned> counter = 0;
  const std::string draft = path + ".new" + std::to_string(counter++);
  const int descriptor = open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC, readers == Readers::Owner ? 0600 : 0666);
  std::unique_ptr<FILE, Close> file(descriptor < 0 ? nullptr : fdopen(descriptor, "wb"));
  bool written = file && std::fwrite(data, 1, size, file.get()) == size && std::fflush(file.get()) == 0 &&
                 fdatasync(fileno(file.get())) == 0;  // or the new name may lead to an empty file
  file.reset();
  written = written && std::rename(draft.c_str(), path.c_str()) == 0;
  if (!written) {
    const int reason = errno;
    log("%s: cannot be written (%s)", path.c_str(), std::strerror(reason));
    unlink(draft.c_str());
    errno = reason;
  }
  return written;
}

bool write(const std::string& path, const std::string& text) { return write(path, text.data(), text.size()); }

}  // namespace engine::files
