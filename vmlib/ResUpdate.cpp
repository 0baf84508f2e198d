#include "vmlib/ResUpdate.h"

#include <sys/stat.h>
#include <sys/statvfs.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <map>
#include <memory>
#include <utility>

#include "vmlib/Util.h"
#include "vmlib/ZipUtils.h"

namespace VM {
namespace {

const std::string listName = "res";
constexpr int64_t spaceToSpare = 1024;
constexpr int savesBetweenLists = 5;
constexpr size_t usualList = 256 << 10;

int number(const std::string& text) { return static_cast<int>(std::strtol(text.c_str(), nullptr, 10)); }

// Whether the path stays inside the resource folder and leaves the list there alone, which is no folder either.
bool isResource(const std::string& path) {
  const auto isControl = [](unsigned char c) { return c < 0x20 || c == 0x7F; };
  if (std::any_of(path.begin(), path.end(), isControl)) return false;
  const auto parts = Util::splitString(path, "/");
  if (parts[0] == listName) return false;
  return std::none_of(parts.begin(), parts.end(),
                      [](const std::string& part) { return part.empty() || part == "." || part == ".."; });
}

struct ResList {
  std::string versionLine;
  std::map<std::string, int> revisions;
  std::map<std::string, int64_t> sizes;  // of those that an update has written
};

ResList parseList(const std::string& text) {
  ResList list;
  const auto lines = Util::splitString(text, "\n");
  list.versionLine = lines[0];
  for (size_t i = 1; i < lines.size(); ++i) {
    const auto pieces = Util::splitString(lines[i], ",");
    if (pieces.size() < 2) continue;
    if (isResource(pieces[0])) {
      const bool isNew = list.revisions.emplace(pieces[0], number(pieces[1])).second;
      if (isNew && pieces.size() > 2) list.sizes.emplace(pieces[0], std::strtoll(pieces[2].c_str(), nullptr, 10));
    } else {
      Util::log("resource list: line %zu names no resource file and is ignored", i + 1);
    }
  }
  return list;
}

// -1 when there is no list, 0 when it does not tell.
int versionOf(const std::string& listText) {
  if (listText.empty()) return -1;
  const auto pieces = Util::splitString(Util::splitString(listText, "\n")[0], ":");
  return pieces.size() < 2 || pieces[0] != "Ver" ? 0 : number(pieces[1]);
}

std::string entry(const std::string& path, int revision, int64_t size = -1) {
  return path + "," + std::to_string(revision) + (size < 0 ? "" : "," + std::to_string(size)) + "\n";
}

// A crash may have cut what was written.
bool hasSize(const std::string& path, int64_t size) {
  struct stat status{};
  return stat(path.c_str(), &status) == 0 && status.st_size == size;
}

// The path as it stands in a URL.
std::string urlPath(const std::string& path) {
  constexpr std::string_view plain = "-._~/!$&'()*+,;=:@";
  std::string result;
  for (const char c : path) {
    const bool isAlphanumeric = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    if (isAlphanumeric || plain.find(c) != plain.npos) {
      result += c;
    } else {
      constexpr const char* digits = "0123456789ABCDEF";
      result += {'%', digits[static_cast<uint8_t>(c) >> 4], digits[c & 15]};
    }
  }
  return result;
}

std::unique_ptr<ResUpdate>& instance() {
  static std::unique_ptr<ResUpdate> instance;
  return instance;
}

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
  setInterface(nullptr);
  for (const std::string& path : failed_) {
    Util::log("Download failed  %s", path.c_str());
  }
}

void ResUpdate::setInterface(IResUpdate* outside) {
  unpackThread_ = {};
  updateThread_ = {};
  outside_ = outside;
}

void ResUpdate::setResPath(const std::string& path) { resPath_ = Util::folderName(path); }

void ResUpdate::setResUrl(const std::string& url) {
  if (!url.empty()) resUrl_ = Util::folderName(url);
}

int ResUpdate::getResVersion() {
  const std::string list = readList(resPath_ + listName);
  const int folder = versionOf(list);
  const int package = versionOf(readPackagedList());
  Util::log("version :     versionPkg = %d, versionRom = %d", package, folder);
  // With the version before it, the update check fetches what is cut or gone.
  if (folder >= package) {
    const auto isWhole = [this](const auto& file) { return hasSize(resPath_ + file.first, file.second); };
    return std::ranges::all_of(parseList(list).sizes, isWhole) ? folder : folder - 1;
  }
  Util::delete_dir(resPath_);
  decompressRes();
  return package;
}

// --- Unpacking -------------------------------------------------------------------------------------------------------

void ResUpdate::decompressRes() {
  unpackThread_ = {};
  unpackFinished_ = unpackFailed_ = false;
  unpackWritten_ = 0;
  Util::setResPath("");  // until the folder is whole, everything is read from the package
  unpackThread_ = std::jthread([this](const std::stop_token& stop) {
    const bool finished = unpack(stop);
    Util::setResPath(resPath_);
    unpackFinished_ = finished;
    unpackFailed_ = !finished;
    outside_->notify(NotifyUnpackEnded);
  });
}

// False when the disk is full or the program ends.
bool ResUpdate::unpack(const std::stop_token& stop) {
  const auto readPackaged = [this](const std::string& name) {
    // As it is: protected files stay protected on the disk.
    return outside_->getFileData(outside_->fullPathFromRelativePath(name), engine::files::Form::Raw)
        .value_or(engine::Bytes());
  };
  const engine::Bytes list = readPackaged(listName);
  if (list.empty()) return true;
  const auto lines = Util::splitString({reinterpret_cast<const char*>(list.data()), list.size()}, "\n");
  unpackTotal_ = static_cast<int>(lines.size());

  for (size_t i = 1; i < lines.size(); ++i) {
    if (stop.stop_requested()) return false;
    if (lines[i].size() < 3) continue;
    const auto pieces = Util::splitString(lines[i], ",");
    const std::string& path = pieces[0];
    Util::log("decompressResThread decom file count: %zu, filename: %s", pieces.size(), path.c_str());
    if (!isResource(path)) continue;
    const engine::Bytes data = readPackaged(path);
    Util::log("decompressResThread %s read finish.", path.c_str());
    if (data.empty()) {
      Util::log("decompressResThread %s size is zero.", path.c_str());
      continue;
    }
    const Stored stored = store(path, data, "decompressResThread 2", 4);
    if (stored == Stored::DiskFull) return false;
    if (stored == Stored::Skipped) continue;
    ++unpackWritten_;
    outside_->notify(NotifyUnpackedFile);
  }
  // The list comes last: without it, the next start unpacks again.
  if (store(listName, list, "decompressResThread 1", 3) == Stored::DiskFull) return false;
  ++unpackWritten_;
  return true;
}

// --- Updating --------------------------------------------------------------------------------------------------------

void ResUpdate::doResUpdate(const engine::Bytes& packedList, const std::string& url) {
  updateThread_ = {};
  updateFinished_ = updateComplete_ = diskFull_ = false;
  savedCount_ = downloadCount_ = 0;
  {
    const std::scoped_lock lock(mutex_);
    outstanding_.clear();
    failed_.clear();
  }
  setResUrl(url);
  if (packedList.empty() || resUrl_.empty()) {
    finishUpdate(packedList.empty());
    return;
  }
  Util::setResPath(resPath_);
  updateThread_ = std::jthread([this, packedList, from = resUrl_](const std::stop_token& stop) {
    if (const auto list = ZipUtils::inflateMemoryWithHint(packedList, usualList, LargestList)) {
      update(stop, {list->begin(), list->end()}, from);
    } else {
      Util::log("resource list: cannot be inflated");
      finishUpdate(false);
    }
  });
}

void ResUpdate::update(const std::stop_token& stop, const std::string& serverText, const std::string& url) {
  std::string localText = readList(outside_->fullPathFromRelativePath(listName));
  if (localText.empty()) localText = readPackagedList();
  const ResList local = parseList(localText);
  const ResList server = parseList(serverText);
  Util::log("%s", server.versionLine.c_str());

  const auto start = std::chrono::steady_clock::now();
  std::string current;  // the entries of the files known to be those of the server
  std::vector<std::string> changed;
  for (const auto& [path, revision] : server.revisions) {
    const auto known = local.revisions.find(path);
    const auto size = local.sizes.find(path);
    const bool isWhole = size == local.sizes.end() || hasSize(resPath_ + path, size->second);
    if (known != local.revisions.end() && known->second == revision && isWhole) {
      current += entry(path, revision, size == local.sizes.end() ? -1 : size->second);
      continue;
    }
    const std::string former = known == local.revisions.end() ? "-" : std::to_string(known->second);
    Util::log("%s itServ %d itLocal %s", path.c_str(), revision, former.c_str());
    changed.push_back(path);
  }
  Util::log("time=%f", std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  request(changed, url);

  int written = 0;
  while (const std::optional<FileData> file = nextDownload(stop)) {
    Util::log("index %d, %s%s", savedCount(), resPath_.c_str(), file->path.c_str());
    Util::log("file size %zu", file->data.size());
    const Stored stored = store(file->path, file->data, "saveThread", 1);
    if (stored == Stored::DiskFull) {
      diskFull_ = true;
      const std::scoped_lock lock(mutex_);
      failed_.push_back(file->path);
      break;
    }
    if (stored == Stored::Yes) {
      const int revision = server.revisions.at(file->path);
      Util::log("add saved info %s, %d", file->path.c_str(), revision);
      current += entry(file->path, revision, static_cast<int64_t>(file->data.size()));
      // An interrupted update keeps what it has.
      if (++written % savesBetweenLists == 0) writeList(local.versionLine, current);
    }
    ++savedCount_;
    outside_->notify(NotifyProgress);
  }
  refuseDownloads();

  bool complete = written == static_cast<int>(changed.size()) && !server.revisions.empty();
  const std::string& versionLine = complete ? server.versionLine : local.versionLine;
  // With the old version line, the next start asks for what is missing.
  if (written > 0 || (complete && versionLine != local.versionLine)) {
    complete = writeList(versionLine, current) && complete;
  }
  finishUpdate(complete);
}

void ResUpdate::request(const std::vector<std::string>& paths, const std::string& url) {
  {
    const std::scoped_lock lock(mutex_);
    outstanding_ = {paths.begin(), paths.end()};
    saving_ = true;
  }
  downloadCount_ = static_cast<int>(paths.size());
  for (const std::string& path : paths) {
    outside_->startDownload(path, url + urlPath(path));
  }
}

void ResUpdate::completeDownload(const std::string& path, const engine::Bytes& data) {
  {
    const std::scoped_lock lock(mutex_);
    if (outstanding_.erase(path) == 0) return;
    if (saving_ && !data.empty()) {
      saveQueue_.push_back({path, data});
    } else {
      failed_.push_back(path);
    }
  }
  answered_.notify_one();
}

// Waits for the next file; none when every download is answered and dealt with, or when the program ends.
std::optional<ResUpdate::FileData> ResUpdate::nextDownload(const std::stop_token& stop) {
  std::unique_lock lock(mutex_);
  answered_.wait(lock, stop, [this] { return !saveQueue_.empty() || outstanding_.empty(); });
  if (stop.stop_requested() || saveQueue_.empty()) return std::nullopt;
  FileData file = std::move(saveQueue_.front());
  saveQueue_.pop_front();
  return file;
}

// What still waits or comes from now on has failed.
void ResUpdate::refuseDownloads() {
  const std::scoped_lock lock(mutex_);
  saving_ = false;
  for (FileData& file : saveQueue_) {
    failed_.push_back(std::move(file.path));
  }
  saveQueue_.clear();
}

void ResUpdate::finishUpdate(bool complete) {
  updateComplete_ = complete;
  updateFinished_ = true;
  outside_->notify(NotifyProgress);
}

int ResUpdate::failedCount() const {
  const std::scoped_lock lock(mutex_);
  return static_cast<int>(failed_.size());
}

// --- Files -----------------------------------------------------------------------------------------------------------

std::string ResUpdate::readList(const std::string& path) const {
  const auto data = outside_->getFileData(path, engine::files::Form::Restored);
  return data ? std::string(data->begin(), data->end()) : "";
}

std::string ResUpdate::readPackagedList() const {
  Util::setResPath("");
  std::string list = readList(outside_->fullPathFromRelativePath(listName));
  Util::setResPath(resPath_);
  return list;
}

bool ResUpdate::writeList(const std::string& versionLine, const std::string& entries) const {
  Util::mkMultiDir(resPath_);
  return engine::files::write(resPath_ + listName, versionLine + "\n" + entries);
}

// Writes a file of the resource folder; `who` and `place` tell the log where it was.
ResUpdate::Stored ResUpdate::store(const std::string& path, const engine::Bytes& data, const char* who,
                                   int place) const {
  const std::string target = resPath_ + path;
  Util::mkMultiDir(target);
  const int64_t free = outside_->freeSpace(resPath_);
  if (free < 0) {
    Util::log("%s statfs ret=%d, errno=%d, path=%s", who, -1, errno, resPath_.c_str());
  } else if (free < static_cast<int64_t>(data.size()) + spaceToSpare) {
    Util::log("disk no space %d", place);
    outside_->notify(NotifyNoSpace);
    return Stored::DiskFull;
  }
  if (engine::files::write(target, data.data(), data.size())) return Stored::Yes;
  if (errno != ENOSPC && errno != EDQUOT) return Stored::Skipped;
  Util::log("disk no space 2");
  outside_->notify(NotifyNoSpace);
  return Stored::DiskFull;
}

}  // namespace VM
