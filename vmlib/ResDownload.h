#pragma once

#include <functional>

#include "engine/Http.h"
#include "vmlib/ResUpdate.h"

namespace VM {

// Connects the updater with the engine and the game: downloads and reads files for it, and passes its events to the
// game. Except for the functions that the updater calls, main thread only.
class ResDownload : public IResUpdate {
 public:
  // Returns the shared object, and creates it at the first call.
  static ResDownload* Inst();
  // Stops the updater's threads, and destroys the shared object.
  static void release();

  // Sets the updater that uses this object, and stops the threads of the former one. Null means no updater.
  void setResUpdate(ResUpdate* update);
  // Sets the function that receives every NotifyCode, on the main thread.
  void setNotifyCallback(std::function<void(int code)> callback) { callback_ = std::move(callback); }

  // The updater calls these functions, on its own threads too.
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
