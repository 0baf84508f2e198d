#include "vmlib/ResDownload.h"

#include <utility>

#include "engine/MainQueue.h"
#include "vmlib/Util.h"

namespace VM {
namespace {
// Not destroyed by the end of the program: the updater's threads may still speak to it until they are joined.
ResDownload* instance = nullptr;
}  // namespace

ResDownload* ResDownload::Inst() {
  if (!instance) instance = new ResDownload;
  return instance;
}

void ResDownload::release() {
  if (instance) instance->setResUpdate(nullptr);
  delete std::exchange(instance, nullptr);
}

void ResDownload::setResUpdate(ResUpdate* update) {
  if (update_) update_->setInterface(nullptr);
  update_ = update;
  if (update_) update_->setInterface(this);
}

void ResDownload::startDownload(const std::string& path, const std::string& url) {
  const auto answered = [](const engine::http::Response& response) {
    if (instance) instance->downloadResCallback(response);
  };
  constexpr size_t largestFile = 64 << 20;
  // However slow the line is: a file that fails keeps the player from playing.
  engine::http::send({.url = url, .tag = path, .done = answered, .timeout = 0, .largest = largestFile});
}

void ResDownload::downloadResCallback(const engine::http::Response& response) {
  if (!update_) return;
  Util::log("%s completed", response.tag.c_str());
  if (!response.error.empty()) {
    Util::log("http response failed: %s", response.tag.c_str());
    Util::log("error buffer: %s", response.error.c_str());
    update_->failDownload(response.tag);
  } else if (response.status != 200) {
    Util::log("http response code: %ld, %s", response.status, response.tag.c_str());
    update_->failDownload(response.tag);
  } else {
    update_->completeDownload(response.tag, response.body);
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
