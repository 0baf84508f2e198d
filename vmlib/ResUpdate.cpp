#include "vmlib/ResUpdate.h"

#include <sys/stat.h>
#include <sys/statvfs.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <memory>
#include <utility>

#include "vmlib/Util.h"
#include "vmlib/ZipUtils.h"

namespace VM {
namespace {

// Escapes the characters of a path that a URL can't contain.
std::string escapeForUrl(const std::string& path) {
  constexpr std::string_view kAllowedSigns = "-._~/!$&'()*+,;=:@";
  constexpr const char* kHexDigits = "0123456789ABCDEF";
  std::string result;
  for (const char c : path) {
    const bool isAlphanumeric = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    if (isAlphanumeric || kAllowedSigns.find(c) != kAllowedSigns.npos) {
      result += c;
    } else {
      const auto byte = static_cast<uint8_t>(c);
      result += '%';
      result += kHexDigits[byte >> 4];
      result += kHexDigits[byte & 15];
    }
  }
  return result;
}

std::unique_ptr<ResUpdate>& instance() {
  static std::unique_ptr<ResUpdate> updater;
  return updater;
}

// Stops a thread, and waits until it has ended.
void stopThread(std::jthread& thread) { thread = {}; }

}  // namespace

int64_t IResUpdate::freeSpace(const std::string& folder) {
  struct statvfs disk{};
  if (statvfs(folder.c_str(), &disk) != 0) return -1;
  return static_cast<int64_t>(disk.f_frsize) * static_cast<int64_t>(disk.f_bavail);
}

ResUpdate* ResUpdate::Inst() {
  if (!instance()) instance() = std::make_unique<ResUpdate>();
  return instance().get();
}

void ResUpdate::release() { instance().reset(); }

ResUpdate::~ResUpdate() {
  setInterface(nullptr);  // stops the threads
  for (const std::string& path : failedPaths_) {
    Util::log("Download failed  %s", path.c_str());
  }
}

void ResUpdate::setInterface(IResUpdate* interface) {
  stopThread(unpackThread_);
  stopThread(updateThread_);
  interface_ = interface;
}

void ResUpdate::setResPath(const std::string& path) { resPath_ = Util::withFinalSlash(path); }

void ResUpdate::setResUrl(const std::string& url) {
  if (!url.empty()) resUrl_ = Util::withFinalSlash(url);
}

int ResUpdate::getResVersion() {
  const std::string folderList = readList(resPath_ + kResourceListName);
  const int folderVersion = resourceVersion(folderList);
  const int packageVersion = resourceVersion(readPackagedList());
  Util::log("version :     versionPkg = %d, versionRom = %d", packageVersion, folderVersion);

  if (folderVersion < packageVersion) {
    Util::delete_dir(resPath_);
    decompressRes();
    return packageVersion;
  }

  const auto isComplete = [this](const auto& entry) { return isFileComplete(entry.first, entry.second); };
  const bool isFolderComplete = std::ranges::all_of(parseResourceList(folderList).files, isComplete);
  if (isFolderComplete) return folderVersion;

  // With a lower version, the update check starts an update, which downloads the missing files.
  return folderVersion - 1;
}

// --- Unpacking ---

void ResUpdate::decompressRes() {
  stopThread(unpackThread_);
  unpackFinished_ = false;
  unpackFailed_ = false;
  unpackedCount_ = 0;

  // While the resources are unpacked, the game reads everything from the app package.
  Util::setResPath("");
  unpackThread_ = std::jthread([this](const std::stop_token& stop) {
    const bool hasSucceeded = unpack(stop);
    Util::setResPath(resPath_);
    unpackFinished_ = hasSucceeded;
    unpackFailed_ = !hasSucceeded;
    interface_->notify(NotifyUnpackEnded);
  });
}

// Copies all files in the package's list, and then the list itself. Returns false if the disk is full or the thread
// must stop.
bool ResUpdate::unpack(const std::stop_token& stop) {
  constexpr size_t kShortestLine = 3;  // a path of one letter, a comma and a digit

  const engine::Bytes list = readPackagedFile(kResourceListName);
  if (list.empty()) return true;
  const auto lines = Util::splitString({reinterpret_cast<const char*>(list.data()), list.size()}, "\n");
  unpackTotal_ = static_cast<int>(lines.size());

  for (size_t i = 1; i < lines.size(); ++i) {  // skips the version line
    if (stop.stop_requested()) return false;
    if (lines[i].size() < kShortestLine) continue;

    const auto fields = Util::splitString(lines[i], ",");
    const std::string& path = fields[0];
    Util::log("decompressResThread decom file count: %zu, filename: %s", fields.size(), path.c_str());
    const SaveResult result = unpackFile(path);
    if (result == SaveResult::DiskFull) return false;
    if (result == SaveResult::Saved) {
      ++unpackedCount_;
      interface_->notify(NotifyUnpackedFile);
    }
  }

  // The list is saved last: without it, the next start of the game unpacks everything again.
  const SaveResult result = saveFile(kResourceListName, list, SaveStep::UnpackList);
  if (result == SaveResult::DiskFull) return false;
  ++unpackedCount_;  // the list counts as a file, too
  return true;
}

ResUpdate::SaveResult ResUpdate::unpackFile(const std::string& path) {
  if (!isResourcePath(path)) return SaveResult::Failed;

  const engine::Bytes data = readPackagedFile(path);
  Util::log("decompressResThread %s read finish.", path.c_str());
  if (data.empty()) {
    Util::log("decompressResThread %s size is zero.", path.c_str());
    return SaveResult::Failed;
  }
  return saveFile(path, data, SaveStep::UnpackFile);
}

// Returns the contents of a file in the app package, or no bytes if the file can't be read. Doesn't decode protected
// files, so that their copies in the resource folder are protected, too.
engine::Bytes ResUpdate::readPackagedFile(const std::string& name) const {
  const std::string path = interface_->fullPathFromRelativePath(name);
  return interface_->getFileData(path, engine::files::Form::Raw).value_or(engine::Bytes());
}

// --- Update ---

void ResUpdate::doResUpdate(const engine::Bytes& packedList, const std::string& url) {
  constexpr size_t kUsualListSize = 256 << 10;

  stopThread(updateThread_);
  updateFinished_ = false;
  updateSucceeded_ = false;
  isDiskFull_ = false;
  processedCount_ = 0;
  downloadCount_ = 0;
  {
    const std::scoped_lock lock(mutex_);
    pendingPaths_.clear();
    failedPaths_.clear();
  }

  setResUrl(url);
  const bool isNothingToDownload = packedList.empty();
  if (isNothingToDownload || resUrl_.empty()) {
    updateSucceeded_ = isNothingToDownload;
    endUpdate();
    return;
  }

  Util::setResPath(resPath_);
  updateThread_ = std::jthread([this, packedList, filesUrl = resUrl_](const std::stop_token& stop) {
    const auto list = ZipUtils::inflateMemoryWithHint(packedList, kUsualListSize, kMaxListSize);
    if (list) {
      update(stop, {list->begin(), list->end()}, filesUrl);
    } else {
      Util::log("resource list: cannot be inflated");
      endUpdate();
    }
  });
}

// Downloads the files that have changed on the server, and writes the new list to the resource folder.
void ResUpdate::update(const std::stop_token& stop, const std::string& serverText, const std::string& url) {
  std::string localText = readList(interface_->fullPathFromRelativePath(kResourceListName));
  if (localText.empty()) localText = readPackagedList();
  const ResourceList local = parseResourceList(localText);
  const ResourceList server = parseResourceList(serverText);
  Util::log("%s", server.versionLine.c_str());

  const Comparison comparison = compareLists(local, server);
  startDownloads(comparison.changedPaths, url);

  // The new list contains the unchanged files first, and then the saved ones.
  std::string newLines = comparison.unchangedLines;
  const size_t savedCount = saveDownloads(stop, server, local.versionLine, newLines);
  failRemainingDownloads();

  // A response that isn't a list, such as an error page, contains no files.
  const bool isServerListValid = !server.files.empty();
  const bool hasAllFiles = savedCount == comparison.changedPaths.size();
  const bool isUpToDate = isServerListValid && hasAllFiles;

  // If files are missing, the new list has the old version, so that the next start of the game downloads these files.
  const std::string& versionLine = isUpToDate ? server.versionLine : local.versionLine;
  const bool hasListChanged = savedCount > 0 || versionLine != local.versionLine;
  const bool isListWritten = !hasListChanged || writeList(versionLine, newLines);
  updateSucceeded_ = isUpToDate && isListWritten;
  endUpdate();
}

// Compares the list of this device with the update server's list. A file counts as changed if it is new, if it has
// another revision, or if it is incomplete on this device.
ResUpdate::Comparison ResUpdate::compareLists(const ResourceList& local, const ResourceList& server) const {
  const auto start = std::chrono::steady_clock::now();
  Comparison result;
  for (const auto& [path, serverFile] : server.files) {
    const auto localEntry = local.files.find(path);
    const ResourceList::File* const localFile = localEntry == local.files.end() ? nullptr : &localEntry->second;
    const bool isUnchanged =
        localFile && localFile->revision == serverFile.revision && isFileComplete(path, *localFile);
    if (isUnchanged) {
      result.unchangedLines += formatResourceLine(path, *localFile);
      continue;
    }

    const std::string localRevision = localFile ? std::to_string(localFile->revision) : "-";
    Util::log("%s itServ %d itLocal %s", path.c_str(), serverFile.revision, localRevision.c_str());
    result.changedPaths.push_back(path);
  }

  const std::chrono::duration<double> duration = std::chrono::steady_clock::now() - start;
  Util::log("time=%f", duration.count());
  return result;
}

// Starts to download the files. When a file arrives, completeDownload puts it into the queue for saveDownloads.
void ResUpdate::startDownloads(const std::vector<std::string>& paths, const std::string& url) {
  {
    const std::scoped_lock lock(mutex_);
    pendingPaths_ = {paths.begin(), paths.end()};
    acceptsDownloads_ = true;
  }
  downloadCount_ = static_cast<int>(paths.size());
  for (const std::string& path : paths) {
    interface_->startDownload(path, url + escapeForUrl(path));
  }
}

// Saves each file that arrives, until all downloads have ended, the disk is full or the thread must stop. Appends the
// lines of the saved files to `newLines`. Returns the number of saved files.
size_t ResUpdate::saveDownloads(const std::stop_token& stop, const ResourceList& server,
                                const std::string& oldVersionLine, std::string& newLines) {
  constexpr size_t kFilesBetweenLists = 5;
  size_t savedCount = 0;
  while (const std::optional<FileData> file = waitForDownload(stop)) {
    Util::log("index %d, %s%s", processedCount(), resPath_.c_str(), file->path.c_str());
    Util::log("file size %zu", file->data.size());
    const SaveResult result = saveFile(file->path, file->data, SaveStep::SaveDownload);
    if (result == SaveResult::DiskFull) {
      isDiskFull_ = true;
      // The file isn't in the queue any more, so failRemainingDownloads doesn't count it.
      const std::scoped_lock lock(mutex_);
      failedPaths_.push_back(file->path);
      break;
    }

    if (result == SaveResult::Saved) {
      const int revision = server.files.at(file->path).revision;
      Util::log("add saved info %s, %d", file->path.c_str(), revision);
      newLines += formatResourceLine(file->path, {revision, static_cast<int64_t>(file->data.size())});
      ++savedCount;

      // Write the list regularly. If the player closes the game during the update, the next start doesn't download the
      // files in the list again. The list keeps the old version, so that the next start continues the update.
      const bool isListDue = savedCount % kFilesBetweenLists == 0;
      if (isListDue) writeList(oldVersionLine, newLines);
    }
    ++processedCount_;
    interface_->notify(NotifyProgress);
  }
  return savedCount;
}

void ResUpdate::completeDownload(const std::string& path, const engine::Bytes& data) {
  {
    const std::scoped_lock lock(mutex_);
    const bool wasPending = pendingPaths_.erase(path) != 0;
    if (!wasPending) return;

    if (acceptsDownloads_ && !data.empty()) {
      saveQueue_.push_back({path, data});
    } else {
      failedPaths_.push_back(path);
    }
  }
  downloadEnded_.notify_one();
}

// Waits for the next downloaded file, and takes it from the queue. Returns null if all downloads have ended and no file
// is left, or if the thread must stop.
std::optional<ResUpdate::FileData> ResUpdate::waitForDownload(const std::stop_token& stop) {
  std::unique_lock lock(mutex_);
  downloadEnded_.wait(lock, stop, [this] { return !saveQueue_.empty() || pendingPaths_.empty(); });
  if (stop.stop_requested() || saveQueue_.empty()) return std::nullopt;

  FileData file = std::move(saveQueue_.front());
  saveQueue_.pop_front();
  return file;
}

// Counts all downloaded files that aren't saved yet as failed. Files that arrive later count as failed, too.
void ResUpdate::failRemainingDownloads() {
  const std::scoped_lock lock(mutex_);
  acceptsDownloads_ = false;
  for (FileData& file : saveQueue_) {
    failedPaths_.push_back(std::move(file.path));
  }
  saveQueue_.clear();
}

// Reports that the update has ended. Callers must set updateSucceeded_ first: as soon as updateFinished_ is true, the
// main thread reads the result.
void ResUpdate::endUpdate() {
  updateFinished_ = true;
  interface_->notify(NotifyProgress);
}

int ResUpdate::failedCount() const {
  const std::scoped_lock lock(mutex_);
  return static_cast<int>(failedPaths_.size());
}

// --- Files ---

// Returns the text of a resource list, or "" if the file can't be read.
std::string ResUpdate::readList(const std::string& path) const {
  const auto data = interface_->getFileData(path, engine::files::Form::Decoded);
  return data ? std::string(data->begin(), data->end()) : "";
}

// Returns the text of the app package's list.
std::string ResUpdate::readPackagedList() const {
  // Unset the resource folder for a moment. Otherwise, fullPathFromRelativePath could return the path of that folder's
  // list.
  Util::setResPath("");
  std::string list = readList(interface_->fullPathFromRelativePath(kResourceListName));
  Util::setResPath(resPath_);
  return list;
}

bool ResUpdate::writeList(const std::string& versionLine, const std::string& fileLines) const {
  Util::mkMultiDir(resPath_);
  return engine::files::write(resPath_ + kResourceListName, versionLine + "\n" + fileLines);
}

// Returns whether a file in the resource folder has the size that its list contains. After a crash, the file can be
// shorter. The list has no size for unpacked files. They count as complete.
bool ResUpdate::isFileComplete(const std::string& path, const ResourceList::File& file) const {
  if (!file.size) return true;
  const std::string fullPath = resPath_ + path;
  struct stat status{};
  return stat(fullPath.c_str(), &status) == 0 && status.st_size == *file.size;
}

// Saves a file in the resource folder, unless the disk would be nearly full afterwards.
ResUpdate::SaveResult ResUpdate::saveFile(const std::string& path, const engine::Bytes& data, SaveStep step) const {
  constexpr int64_t kReservedBytes = 1024;

  // Names of the steps in the log, and numbers that show when the disk was full. In the order of SaveStep.
  struct LogId {
    const char* name;
    int fullBeforeWriting;
  };
  constexpr LogId kLogIds[] = {{"decompressResThread 2", 4}, {"decompressResThread 1", 3}, {"saveThread", 1}};
  constexpr int kFullDuringWriting = 2;  // in all steps
  const LogId& logId = kLogIds[static_cast<size_t>(step)];

  const auto reportFullDisk = [this](int logNumber) {
    Util::log("disk no space %d", logNumber);
    interface_->notify(NotifyNoSpace);
    return SaveResult::DiskFull;
  };

  const std::string fullPath = resPath_ + path;
  Util::mkMultiDir(fullPath);

  const int64_t freeBytes = interface_->freeSpace(resPath_);
  const bool isFreeSpaceUnknown = freeBytes < 0;
  if (isFreeSpaceUnknown) {
    Util::log("%s statfs ret=-1, errno=%d, path=%s", logId.name, errno, resPath_.c_str());
  } else if (freeBytes < static_cast<int64_t>(data.size()) + kReservedBytes) {
    return reportFullDisk(logId.fullBeforeWriting);
  }

  if (engine::files::write(fullPath, data.data(), data.size())) return SaveResult::Saved;
  const bool isDiskFull = errno == ENOSPC || errno == EDQUOT;
  return isDiskFull ? reportFullDisk(kFullDuringWriting) : SaveResult::Failed;
}

}  // namespace VM
