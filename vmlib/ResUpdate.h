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
  NotifyUnpackEnded = -6,  // successfully or not
  NotifyUnpackedFile = -7,
};

// Greatest size in bytes of the update server's list, compressed or not.
constexpr size_t LargestList = 1 << 20;

// Functions that the updater needs from the program. The updater also calls them on its own threads.
class IResUpdate {
 public:
  virtual ~IResUpdate() = default;

  // Starts to download a file. The program reports the result by calling ResUpdate::completeDownload or failDownload.
  virtual void startDownload(const std::string& path, const std::string& url) = 0;

  // Receives a NotifyCode.
  virtual void notify(int code) = 0;

  // Find and read files, like the functions in engine/Files.h.
  virtual std::string fullPathFromRelativePath(const std::string& name) = 0;
  virtual std::optional<engine::Bytes> getFileData(const std::string& path, engine::files::Form form) = 0;

  // Returns the free bytes on the disk that contains the folder. Returns -1 and sets errno if that fails.
  virtual int64_t freeSpace(const std::string& folder);
};

// Updates the resource folder in two ways:
// - After an update of the app, it *unpacks* the resources: it copies them from the app package to the folder.
// - At each start of the game, it downloads the files that have changed on the update server. This is the *update*.
//
// Each of the two has its own thread. The root scene shows their progress.
class ResUpdate {
 public:
  // Returns the shared updater, and creates it at the first call.
  static ResUpdate* Inst();
  // Destroys the shared updater. Call ResDownload::release first, because it still uses the updater.
  static void release();
  ResUpdate() = default;
  ~ResUpdate();

  // Stops all threads, and then replaces the functions that they call.
  void setInterface(IResUpdate* program);
  // Sets the absolute path of the resource folder.
  void setResPath(const std::string& path);
  // Sets the URL of the files on the update server. Ignores an empty URL.
  void setResUrl(const std::string& url);

  // --- Unpacking ---

  // Returns the version of the resources. If those in the app package are newer than the folder, deletes the folder and
  // starts to unpack.
  int getResVersion();
  void decompressRes();

  // Whether the resources are unpacked. Also true if there was nothing to unpack.
  bool unpackFinished() const { return unpackFinished_; }
  // Whether the unpacking has ended early, because the disk is full or the threads were stopped.
  bool unpackFailed() const { return unpackFailed_; }

  // Number of unpacked files.
  int unpackWritten() const { return unpackWritten_; }
  // Number of lines in the package's list. At least 1.
  int unpackTotal() const { return unpackTotal_; }

  // --- Update ---

  // Starts the update. `packedList` is the update server's list, compressed by zlib. If it is empty, there is nothing
  // to update, and the update ends at once.
  void doResUpdate(const engine::Bytes& packedList, const std::string& url = "");

  // Called by the program when a download has ended. Without data, the download counts as failed.
  void completeDownload(const std::string& path, const engine::Bytes& data);
  void failDownload(const std::string& path) { completeDownload(path, {}); }

  // Whether the update has ended, successfully or not.
  bool updateFinished() const { return updateFinished_; }
  // Whether the update has succeeded. Only then do the resources have the update server's version.
  bool updateComplete() const { return updateSucceeded_; }
  // Whether the update has failed because the disk is full.
  bool diskFull() const { return isDiskFull_; }

  // Number of files that the update downloads.
  int downloadCount() const { return downloadCount_; }
  // Number of downloaded files that were processed, even if they couldn't be written.
  int savedCount() const { return processedCount_; }
  // Number of files that weren't downloaded, or weren't processed because the disk is full.
  int failedCount() const;

 private:
  // A downloaded file that wasn't saved yet.
  struct FileData {
    std::string path;
    engine::Bytes data;
  };

  // The result of the comparison with the update server's list.
  struct Comparison {
    std::string unchangedLines;  // lines of the new list for files that needn't be downloaded
    std::vector<std::string> changedPaths;
  };

  // The steps that save files.
  enum class SaveStep { UnpackFile, UnpackList, SaveDownload };
  enum class SaveResult { Saved, Failed, DiskFull };

  bool unpack(const std::stop_token& stop);
  SaveResult unpackFile(const std::string& path);
  engine::Bytes readPackagedFile(const std::string& name) const;

  void update(const std::stop_token& stop, const std::string& serverText, const std::string& url);
  Comparison compareLists(const ResourceList& local, const ResourceList& server) const;
  void startDownloads(const std::vector<std::string>& paths, const std::string& url);
  size_t saveDownloads(const std::stop_token& stop, const ResourceList& local, const ResourceList& server,
                       std::string& newLines);
  std::optional<FileData> waitForDownload(const std::stop_token& stop);
  void failRemainingDownloads();
  void endUpdate();

  std::string readList(const std::string& path) const;
  std::string readPackagedList() const;
  bool writeList(const std::string& versionLine, const std::string& fileLines) const;
  bool isFileComplete(const std::string& path, const ResourceList::File& file) const;
  SaveResult saveFile(const std::string& path, const engine::Bytes& data, SaveStep step) const;

  IResUpdate* program_ = nullptr;
  std::string resPath_;
  std::string resUrl_;

  // Unpacking
  std::atomic<bool> unpackFinished_ = true;
  std::atomic<bool> unpackFailed_ = false;
  std::atomic<int> unpackWritten_ = 0;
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
  std::set<std::string> pendingPaths_;  // started, but not ended
  std::deque<FileData> saveQueue_;
  std::vector<std::string> failedPaths_;
  bool acceptsDownloads_ = false;  // if not, a download that ends counts as failed
};

}  // namespace VM
