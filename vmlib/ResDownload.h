#pragma once

#include <functional>

#include "engine/Http.h"
#include "vmlib/ResUpdate.h"

namespace VM {

// Gives the updater the engine's web client and files.
class ResDownload : public IResUpdate {
 public:
  static ResDownload* Inst();
  static void release();  // ends an update that still runs

  void setResUpdate(ResUpdate* update);  // binds both to each other; null unbinds
  // Told of every NotifyCode, on the main thread.
  void setNotifyCallback(std::function<void(int code)> callback) { callback_ = std::move(callback); }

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
