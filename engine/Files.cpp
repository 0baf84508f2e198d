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
#include <utility>

#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine::files {
namespace {

struct Configuration {
  std::string writableFolder = std::filesystem::current_path().string() + "/";
  std::vector<std::string> roots;
  PathHook pathHook;
  ReadHook readHook;
};

std::mutex mutex;
// The mutex guards this pointer. A change replaces the whole configuration, so that other threads can go on reading the
// previous configuration without the mutex.
std::shared_ptr<const Configuration> currentConfiguration = std::make_shared<Configuration>();

std::shared_ptr<const Configuration> configuration() {
  const std::scoped_lock lock(mutex);
  return currentConfiguration;
}

template <class Change>
void changeConfiguration(Change change) {
  const std::scoped_lock lock(mutex);
  auto changed = std::make_shared<Configuration>(*currentConfiguration);
  change(*changed);
  currentConfiguration = std::move(changed);
}

// Returns the path of a downloaded file, or "" if there is none.
std::string downloadedPath(const std::string& name) {
  const auto snapshot = configuration();
  return snapshot->pathHook ? snapshot->pathHook(name) : "";
}

std::string withSlash(std::string folder) {
  if (!folder.empty() && folder.back() != '/') folder += '/';
  return folder;
}

bool isFile(const std::string& path) {
  struct stat status{};
  return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

struct CloseFile {
  void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, CloseFile>;

std::optional<Bytes> readPath(const std::string& path) {
  const File file(std::fopen(path.c_str(), "rb"));
  if (!file) return std::nullopt;
  struct stat status{};
  const bool isRegularFile = fstat(fileno(file.get()), &status) == 0 && S_ISREG(status.st_mode);
  if (!isRegularFile) return std::nullopt;

  Bytes bytes(static_cast<size_t>(status.st_size));
  const size_t size = std::fread(bytes.data(), 1, bytes.size(), file.get());
  if (std::ferror(file.get())) return std::nullopt;
  bytes.resize(size);
  return bytes;
}

// Writes a new file and waits until its contents are on the disk. Only then can write() rename the file safely: after
// an earlier renaming, a power failure could leave an empty file under the new name.
bool writeToDisk(const std::string& path, const void* data, size_t size, Readers readers) {
  const mode_t mode = readers == Readers::Owner ? 0600 : 0666;
  const int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC, mode);
  if (descriptor < 0) return false;
  const File file(fdopen(descriptor, "wb"));
  if (!file) return false;
  if (std::fwrite(data, 1, size, file.get()) != size) return false;
  if (std::fflush(file.get()) != 0) return false;
  return fdatasync(fileno(file.get())) == 0;
}

}  // namespace

// --- Folders ---

std::string writablePath() { return configuration()->writableFolder; }
void setWritablePath(const std::string& folder) {
  changeConfiguration(
      [&](Configuration& changed) { changed.writableFolder = withSlash(std::filesystem::absolute(folder)); });
}

void setRoots(std::vector<std::string> folders) {
  // With absolute folders, the result of fullPath() can be passed as a name to all other functions.
  for (std::string& folder : folders) {
    folder = withSlash(std::filesystem::current_path() / folder);
  }
  changeConfiguration([&](Configuration& changed) { changed.roots = std::move(folders); });
}

void setPathHook(PathHook hook) {
  changeConfiguration([&](Configuration& changed) { changed.pathHook = std::move(hook); });
}

std::string fullPath(const std::string& name) {
  if (name.empty()) return {};
  const bool isAbsolute = name.front() == '/';
  if (isAbsolute) return name;

  const std::string download = downloadedPath(name);
  return download.empty() ? installedPath(name) : download;
}

std::string installedPath(const std::string& name) {
  const auto snapshot = configuration();
  for (const std::string& root : snapshot->roots) {
    std::string path = root + name;
    if (isFile(path)) return path;
  }
  return {};
}

bool exists(const std::string& name) {
  const std::string path = fullPath(name);
  return !path.empty() && isFile(path);
}

// --- Reading ---

void setReadHook(ReadHook hook) {
  changeConfiguration([&](Configuration& changed) { changed.readHook = std::move(hook); });
}

std::optional<Bytes> read(const std::string& name, Form form) {
  const std::string path = fullPath(name);
  if (path.empty()) return std::nullopt;
  std::optional<Bytes> bytes = readPath(path);
  if (!bytes || form == Form::Raw) return bytes;

  const auto snapshot = configuration();
  if (!snapshot->readHook) return bytes;
  return snapshot->readHook(std::move(*bytes));
}

std::optional<std::string> readText(const std::string& name) {
  const std::optional<Bytes> bytes = read(name);
  if (!bytes) return std::nullopt;
  return std::string(bytes->begin(), bytes->end());
}

std::optional<std::string> replaceDamagedDownload(const std::string& name) {
  const std::string download = downloadedPath(name);
  if (download.empty()) return std::nullopt;
  const bool isRemoved = unlink(download.c_str()) == 0;
  if (!isRemoved) return std::nullopt;

  log("%s: damaged, and removed", download.c_str());
  return readText(name);  // no longer finds the download
}

// --- Writing ---

bool write(const std::string& path, const void* data, size_t size, Readers readers) {
  // Each call has a temporary file of its own, because several threads can write the same file at the same time.
  static std::atomic<unsigned> nextNumber = 0;
  const unsigned number = nextNumber++;
  const std::string temporaryPath = path + ".new" + std::to_string(number);

  const bool isWritten = writeToDisk(temporaryPath, data, size, readers);
  const bool isRenamed = isWritten && std::rename(temporaryPath.c_str(), path.c_str()) == 0;
  if (isRenamed) return true;

  const int reason = errno;
  log("%s: cannot be written (%s)", path.c_str(), std::strerror(reason));
  unlink(temporaryPath.c_str());
  errno = reason;
  return false;
}

bool write(const std::string& path, const std::string& text) { return write(path, text.data(), text.size()); }

}  // namespace engine::files
