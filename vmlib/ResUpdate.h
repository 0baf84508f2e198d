#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <thread>
#include <vector>

#include "engine/Files.h"

namespace VM {

// What the updater reports while it works.
enum NotifyCode : int {
  NotifyProgress = -4,  // one more file dealt with, or the update has ended
  NotifyNoSpace = -5,   // the disk is full; what was running has stopped
  NotifyUnpackEnded = -6,
  NotifyUnpackedFile = -7,
};

constexpr size_t LargestList = 1 << 20;  // of resources, packed or not

// What the updater needs of the world around it. Called from the updater's own threads too.
class IResUpdate {
 public:
  virtual ~IResUpdate() = default;
  // Every download is answered once, by ResUpdate::completeDownload or failDownload.
  virtual void startDownload(const std::string& path, const std::string& url) = 0;
  virtual void notify(int code) = 0;
  virtual std::string fullPathFromRelativePath(const std::string& name) = 0;
  virtual std::optional<engine::Bytes> getFileData(const std::string& path, engine::files::Form form) = 0;
  // Free bytes on the disk that holds the folder; -1, with errno set, when it does not tell.
  virtual int64_t freeSpace(const std::string& folder);
};

// Keeps the resource folder right: unpacks the app package into it after an app update, and downloads what has changed
// on the server. Both work on threads of their own; the root scene looks at their progress once a frame.
//
// The package, the folder and the server each have a list of their files, "res":
//   Ver:42
//   ui/login.xml,7
// The first line is the version of the whole, every other one the path and revision of a file.
class ResUpdate {
 public:
  static ResUpdate* Inst();
  static void release();  // ResDownload has to be released or unbound before
  ResUpdate() = default;
  ~ResUpdate();

  // Ends whatever still runs with the former one.
  void setInterface(IResUpdate* outside);
  void setResPath(const std::string& path);  // the resource folder, absolute
  void setResUrl(const std::string& url);    // an empty one changes nothing

  // The version of the resources in force. Starts the unpacking when the package has newer ones than the folder.
  int getResVersion();
  void decompressRes();

  // Starts the update from the server's list, packed by zlib. Without a list there is nothing to update.
  void doResUpdate(const engine::Bytes& packedList, const std::string& url = "");
  void completeDownload(const std::string& path, const engine::Bytes& data);
  void failDownload(const std::string& path) { completeDownload(path, {}); }

  bool unpackFinished() const { return unpackFinished_; }  // never, when the disk was full
  bool unpackFailed() const { return unpackFailed_; }
  int unpackWritten() const { return unpackWritten_; }
  int unpackTotal() const { return unpackTotal_; }  // at least 1

  bool updateFinished() const { return updateFinished_; }
  // Whether the finished update has left nothing to fetch: only then are the resources those of the server's version.
  bool updateComplete() const { return updateComplete_; }
  int savedCount() const { return savedCount_; }
  int downloadCount() const { return downloadCount_; }
  int failedCount() const;
  bool diskFull() const { return diskFull_; }  // which is why the update has failed

 private:
  struct FileData {
    std::string path;
    engine::Bytes data;
  };
  enum class Stored { Yes, Skipped, DiskFull };

  bool unpack(const std::stop_token& stop);
  void update(const std::stop_token& stop, const std::string& serverText, const std::string& url);
  void request(const std::vector<std::string>& paths, const std::string& url);
  std::optional<FileData> nextDownload(const std::stop_token& stop);
  void refuseDownloads();
  void finishUpdate(bool complete);

  std::string readList(const std::string& path) const;
  std::string readPackagedList() const;
  bool writeList(const std::string& versionLine, const std::string& entries) const;
  Stored store(const std::string& path, const engine::Bytes& data, const char* who, int place) const;

  IResUpdate* outside_ = nullptr;
  std::string resPath_, resUrl_;

  std::atomic<bool> unpackFinished_ = true, unpackFailed_ = false;
  std::atomic<int> unpackWritten_ = 0, unpackTotal_ = 1;
  std::atomic<bool> updateFinished_ = false, updateComplete_ = false, diskFull_ = false;
  std::atomic<int> savedCount_ = 0, downloadCount_ = 0;

  std::jthread unpackThread_, updateThread_;

  mutable std::mutex mutex_;  // guards everything below
  std::condition_variable_any answered_;
  std::set<std::string> outstanding_;  // asked for and not answered yet
  std::deque<FileData> saveQueue_;
  std::vector<std::string> failed_;
  bool saving_ = false;
};

}  // namespace VM
