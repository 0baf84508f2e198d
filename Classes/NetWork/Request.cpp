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
  const bool isUnsent = packet_ != nullptr;
  if (isUnsent) g_GameNetManager->ReleaseSendMsg(packet_);
}

Request& Request::Bytes(const void* data, size_t size) {
  if (!packet_) return *this;

  const bool fitsIntoBody = packet_->cursor + size <= packet_->bodyLength;
  if (fitsIntoBody) {
    std::copy_n(static_cast<const uint8_t*>(data), size, packet_->body() + packet_->cursor);
  }
  // The cursor also counts bytes that don't fit, so that Send notices the wrong length.
  packet_->cursor += size;
  return *this;
}

Request& Request::Text(std::string_view text, size_t width) {
  std::string field(engine::utf8::cut(text, width - 1));
  field.resize(width);
  return Bytes(field.data(), width);
}

Request& Request::IfNoReply(std::function<void()> callback) {
  onNoReply_ = std::move(callback);
  return *this;
}

bool Request::Send(Wait wait, std::any context) {
  if (!packet_) return false;

  const uint8_t mainId = packet_->mainId;
  const uint8_t subId = packet_->subId;
  if (packet_->cursor != packet_->bodyLength) {
    Logger::LogError("Request %d/%d has %u bytes instead of %d", mainId, subId, packet_->cursor, packet_->bodyLength);
    return false;
  }

  const Data::PendingRequest& answered = Data::g_answeredRequest;
  const bool isBeingAnswered = answered.mainId == mainId && answered.subId == subId;
  if (isBeingAnswered) return false;

  Net::_SNetPacket* packet = std::exchange(packet_, nullptr);
  g_GameNetManager->SendOneMsg(packet);

  const bool blocksTouches = wait != Wait::None;
  const bool needsReply = blocksTouches || onNoReply_ || context.has_value();
  if (needsReply) {
    Data::markGivenUpRequests();
    Data::g_pendingRequests.push_back({mainId, subId, std::move(context), std::move(onNoReply_), blocksTouches});
  }
  if (blocksTouches) {
    Data::g_Loading = Data::WaitPhase::RequestSent;
    Data::g_isServerThere = false;
    Data::g_Allsec = wait == Wait::SpinnerAtOnce ? Data::kSecondsBeforeSpinner : 0.0f;
  }
  return true;
}

}  // namespace Halvorn::GameNet
