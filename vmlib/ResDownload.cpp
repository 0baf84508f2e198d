#include "vmlib/ResDownload.h"

#include <utility>

#include "engine/MainQueue.h"
#include "vmlib/Util.h"

namespace VM {
namespace {

// The shared object. This is a plain pointer, so that the end of the program doesn't destroy the object: the updater's
// threads may still be using it.
ResDownload* instance = nullptr;

}  // namespace

ResDownload* ResDownload::Inst() {
  if (!instance) instance = new ResDownload;
  return instance;
}

void ResDownload::release() {
  if (!instance) return;
  instance->setResUpdate(nullptr);
  delete instance;
  instance = nullptr;
}

void ResDownload::setResUpdate(ResUpdate* update) {
  if (update_) update_->setInterface(nullptr);
  update_ = update;
  if (update_) update_->setInterface(this);
}

void ResDownload::startDownload(const std::string& path, const std::string& url) {
  constexpr size_t kLargestFile = 64 << 20;

  // A download has no time limit, however slow the connection is: if it fails, the player can't play.
  constexpr double kNoTimeout = 0;

  // The response can arrive after release().
  const auto onResponse = [](const engine::http::Response& response) {
    if (instance) instance->downloadResCallback(response);
  };
  engine::http::send({.url = url, .tag = path, .done = onResponse, .timeout = kNoTimeout, .maxBodySize = kLargestFile});
}

void ResDownload::downloadResCallback(const engine::http::Response& response) {
  constexpr long kOk = 200;
  if (!update_) return;

  const std::string& path = response.tag;
  Util::log("%s completed", path.c_str());
  if (!response.error.empty()) {
    Util::log("http response failed: %s", path.c_str());
    Util::log("error buffer: %s", response.error.c_str());
    update_->failDownload(path);
  } else if (response.status != kOk) {
    Util::log("http response code: %ld, %s", response.status, path.c_str());
    update_->failDownload(path);
  } else {
    update_->completeDownload(path, response.body);
  }
}

void ResDownload::notify(int code) {
  engine::runOnMain([code] {
    if (instance && instance->callback_) instance->callback_(code);
  });
}

std::string ResDownload::fullPathFromRelativePath(const std::string& name) { return engine::files::fullPath(name); }

std::optional<engine::Bytes> ResDownload::getFileData(const std::string& path, engine::files::Form form) {
  return engine::files::read(path, form);
}

}  // namespace VM
