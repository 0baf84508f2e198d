#include "Classes/NetWork/Request.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Classes/Core/Logger.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Utf8.h"

namespace Halvorn::GameNet {

Request::Request(uint8_t mainId, uint8_t subId, uint16_t bodyLength)
    : packet_(g_GameNetManager ? g_GameNetManager->GetNewSendMsg(mainId, subId, bodyLength) : nullptr) {}

Request::~Request() {
  if (packet_) g_GameNetManager->ReleaseSendMsg(packet_);
}

Request& Request::Bytes(const void* data, size_t size) {
  if (!packet_) return *this;
  // What does not fit is only counted, so that Send finds the mistake.
  if (packet_->cursor + size <= packet_->bodyLength) {
    std::copy_n(static_cast<const uint8_t*>(data), size, packet_->body() + packet_->cursor);
  }
  packet_->cursor += size;
  return *this;
}

Request& Request::Text(std::string_view text, size_t width) {
  std::string field(engine::utf8::cut(text, width - 1));
  field.resize(width);
  return Bytes(field.data(), width);
}

Request& Request::IfNoReply(std::function<void()> then) {
  unanswered_ = std::move(then);
  return *this;
}

bool Request::Send(Wait wait, std::any about) {
  if (!packet_) return false;
  if (packet_->cursor != packet_->bodyLength) {
    Logger::LogError("Request %d/%d has %u bytes instead of %d", packet_->mainId, packet_->subId, packet_->cursor,
                     packet_->bodyLength);
    return false;
  }
  const uint8_t mainId = packet_->mainId, subId = packet_->subId;
  if (Data::g_answeredRequest.mainId == mainId && Data::g_answeredRequest.subId == subId) return false;
  g_GameNetManager->SendOneMsg(std::exchange(packet_, nullptr));
  const bool holdsTouches = wait != Wait::None;
  if (holdsTouches || unanswered_ || about.has_value()) {
    Data::noticeLateOnes();
    Data::g_pendingRequests.push_back({mainId, subId, std::move(about), std::move(unanswered_), holdsTouches});
  }
  if (holdsTouches) {
    Data::g_Loading = 1;
    Data::g_isServerThere = false;
    Data::g_Allsec = wait == Wait::SpinnerAtOnce ? 1.0f : 0.0f;
  }
  return true;
}

}  // namespace Halvorn::GameNet
