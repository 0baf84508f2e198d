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
#include "vmlib/ResourceList.h"

namespace VM {

// Events that the updater reports.
enum NotifyCode : int {
  NotifyProgress = -4,     // a download was processed, or the update has ended
  NotifyNoSpace = -5,      // the update or the unpacking has stopped, because the disk is full
  NotifyUnpackEnded = -6,  // the unpacking has ended, successfully or not
  NotifyUnpackedFile = -7,
};

// Size limit of the update server's list in bytes. It applies to the compressed list and to the decompressed one.
constexpr size_t kMaxListSize = 1 << 20;

// Interface through which the updater downloads and reads files, and reports events. ResDownload implements it. The
// updater also calls these functions on its own threads.
class IResUpdate {
 public:
  virtual ~IResUpdate() = default;

  // Starts to download a file. When the download has ended, the implementation calls ResUpdate::completeDownload or
  // failDownload once, with the same path.
  virtual void startDownload(const std::string& path, const std::string& url) = 0;

  // Reports an event. `code` is a NotifyCode.
  virtual void notify(int code) = 0;

  // These functions find and read files, like fullPath() and read() in engine/Files.h.
  virtual std::string fullPathFromRelativePath(const std::string& name) = 0;
  virtual std::optional<engine::Bytes> getFileData(const std::string& path, engine::files::Form form) = 0;

  // Returns the number of free bytes on the disk that contains the folder. If the system doesn't report it, returns -1
  // and sets errno.
  virtual int64_t freeSpace(const std::string& folder);
};

// Keeps the resource folder up to date. This has two parts, each with a thread of its own:
// - *Unpacking* copies the resources from the app package to the folder. This is necessary after an update of the app.
// - The *update* downloads the files that have changed on the update server.
//
// The root scene starts the update, and shows the progress of both parts.
class ResUpdate {
 public:
  // Returns the shared updater, and creates it at the first call.
  static ResUpdate* Inst();
  // Destroys the shared updater. Call ResDownload::release first, because ResDownload has a pointer to the updater.
  static void release();
  ResUpdate() = default;
  ~ResUpdate();

  // Stops both threads, and sets the object through which the updater downloads and reads files from now on.
  void setInterface(IResUpdate* interface);
  // Sets the absolute path of the resource folder.
  void setResPath(const std::string& path);
  // Sets the URL of the files on the update server. Ignores an empty URL.
  void setResUrl(const std::string& url);

  // --- Unpacking ---

  // Returns the version of the resources.
  //
  // If the app package contains a newer version than the folder, deletes the folder, starts to unpack, and returns the
  // version of the package. If a downloaded file is missing or damaged, returns a version that is too low, so that the
  // update check starts an update.
  int getResVersion();
  // Starts to unpack the resources.
  void decompressRes();

  // Returns whether the resources are unpacked. Also true if there was nothing to unpack.
  bool unpackFinished() const { return unpackFinished_; }
  // Returns whether the unpacking has ended early, because the disk is full or the thread was stopped.
  bool unpackFailed() const { return unpackFailed_; }

  // Returns the number of unpacked files.
  int unpackedCount() const { return unpackedCount_; }
  // Returns the approximate number of files to unpack: the number of lines in the package's list. At least 1.
  int unpackTotal() const { return unpackTotal_; }

  // --- Update ---

  // Starts the update. `packedList` is the update server's list, compressed by zlib. If it is empty, the update
  // succeeds at once, without downloads. Unless `url` is empty, it replaces the URL that setResUrl has set.
  void doResUpdate(const engine::Bytes& packedList, const std::string& url = "");

  // Reports that a download has ended. Without data, the download counts as failed.
  void completeDownload(const std::string& path, const engine::Bytes& data);
  void failDownload(const std::string& path) { completeDownload(path, {}); }

  // Returns whether the update has ended, successfully or not.
  bool updateFinished() const { return updateFinished_; }
  // Returns whether the update has succeeded. If so, the resources have the update server's version.
  bool updateSucceeded() const { return updateSucceeded_; }
  // Returns whether the update has failed because the disk is full.
  bool diskFull() const { return isDiskFull_; }

  // Returns the number of files that the update downloads.
  int downloadCount() const { return downloadCount_; }
  // Returns how many files were downloaded and then processed. This includes files that couldn't be written.
  int processedCount() const { return processedCount_; }
  // Returns how many files couldn't be downloaded, or weren't processed because the update ended early.
  int failedCount() const;

 private:
  // A downloaded file that isn't saved yet.
  struct FileData {
    std::string path;
    engine::Bytes data;
  };

  // Differences between the resources on this device and those on the update server.
  struct Comparison {
    std::string unchangedLines;             // list lines of unchanged files
    std::vector<std::string> changedPaths;  // files to download
  };

  // Steps that save files. The log shows in which of them the disk was full.
  enum class SaveStep { UnpackFile, UnpackList, SaveDownload };
  enum class SaveResult { Saved, Failed, DiskFull };

  bool unpack(const std::stop_token& stop);
  SaveResult unpackFile(const std::string& path);
  engine::Bytes readPackagedFile(const std::string& name) const;

  void update(const std::stop_token& stop, const std::string& serverText, const std::string& url);
  Comparison compareLists(const ResourceList& local, const ResourceList& server) const;
  void startDownloads(const std::vector<std::string>& paths, const std::string& url);
  size_t saveDownloads(const std::stop_token& stop, const ResourceList& server, const std::string& oldVersionLine,
                       std::string& newLines);
  std::optional<FileData> waitForDownload(const std::stop_token& stop);
  void failRemainingDownloads();
  void endUpdate();

  std::string readList(const std::string& path) const;
  std::string readPackagedList() const;
  bool writeList(const std::string& versionLine, const std::string& fileLines) const;
  bool isFileComplete(const std::string& path, const ResourceList::File& file) const;
  SaveResult saveFile(const std::string& path, const engine::Bytes& data, SaveStep step) const;

  IResUpdate* interface_ = nullptr;
  std::string resPath_;
  std::string resUrl_;

  // Unpacking
  std::atomic<bool> unpackFinished_ = true;
  std::atomic<bool> unpackFailed_ = false;
  std::atomic<int> unpackedCount_ = 0;
  std::atomic<int> unpackTotal_ = 1;
  std::jthread unpackThread_;

  // Update
  std::atomic<bool> updateFinished_ = false;
  std::atomic<bool> updateSucceeded_ = false;
  std::atomic<bool> isDiskFull_ = false;
  std::atomic<int> processedCount_ = 0;
  std::atomic<int> downloadCount_ = 0;
  std::jthread updateThread_;

  // Downloads. The mutex guards everything below.
  mutable std::mutex mutex_;
  std::condition_variable_any downloadEnded_;
  std::set<std::string> pendingPaths_;  // downloads that haven't ended
  std::deque<FileData> saveQueue_;
  std::vector<std::string> failedPaths_;
  // Whether files that arrive are saved. Otherwise, their downloads count as failed.
  bool acceptsDownloads_ = false;
};

}  // namespace VM
