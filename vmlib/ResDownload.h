#pragma once

#include <functional>

#include "engine/Http.h"
#include "vmlib/ResUpdate.h"

namespace VM {

// Connects the updater with the engine and the game: downloads and reads files for it, and passes its events to the
// game. Main thread only, except for the functions that the updater calls.
class ResDownload : public IResUpdate {
 public:
  // Returns the shared object, and creates it at the first call.
  static ResDownload* Inst();
  // Stops the updater's threads, and destroys the shared object.
  static void release();

  // Lets an updater use this object, and stops the threads of the previous updater. Null only does the latter.
  void setResUpdate(ResUpdate* update);
  // Sets the function that receives every NotifyCode, on the main thread.
  void setNotifyCallback(std::function<void(int code)> callback) { callback_ = std::move(callback); }

  // The updater calls these functions, also on its own threads.
  void startDownload(const std::string& path, const std::string& url) override;
  void notify(int code) override;
  std::string fullPathFromRelativePath(const std::string& name) override;
  std::optional<engine::Bytes> getFileData(const std::string& path, engine::files::Form form) override;

 private:
  void downloadResCallback(const engine::http::Response& response);

  ResUpdate* update_ = nullptr;
  std::function<void(int)> callback_;
};

}  // namespace VM
