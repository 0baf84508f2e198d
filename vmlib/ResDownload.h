#pragma once

#include <functional>

#include "engine/Http.h"
#include "vmlib/ResUpdate.h"

namespace VM {

// Connects the updater with the engine, which downloads and reads the files for it. Only notify() and the functions for
// files can be called from any thread.
class ResDownload : public IResUpdate {
 public:
  // Returns the shared object, and creates it at the first call.
  static ResDownload* Inst();
  // Destroys the shared object. Before this, stops the update.
  static void release();

  // Connects this object with an updater, and disconnects it from the former one. Null only disconnects it.
  void setResUpdate(ResUpdate* update);
  // Sets the function that receives every NotifyCode, on the main thread.
  void setNotifyCallback(std::function<void(int code)> callback) { callback_ = std::move(callback); }

  // Called by the updater.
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
