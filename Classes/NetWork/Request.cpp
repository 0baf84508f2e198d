#include "Classes/NetWork/Request.h"

#include <algorithm>
#include <string>
#include <utility>

#include "Classes/Core/Logger.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Utf8.h"

namespace Halvorn::GameNet {
namespace {

// Returns whether the reply to a request with these ids is being handled.
bool isReplyBeingHandled(uint8_t mainId, uint8_t subId) {
  const Data::PendingRequest& answered = Data::g_answeredRequest;
  return answered.mainId == mainId && answered.subId == subId;
}

// Begins the player's wait for the reply. The wait overlay then blocks touches and shows the spinner.
void beginWait(Wait wait) {
  Data::g_Loading = Data::WaitPhase::RequestSent;
  Data::g_isServerResponding = false;
  Data::g_Allsec = wait == Wait::SpinnerAtOnce ? Data::kSecondsBeforeSpinner : 0.0f;
}

}  // namespace

Request::Request(uint8_t mainId, uint8_t subId, uint16_t bodyLength)
    : packet_(g_GameNetManager ? g_GameNetManager->GetNewSendMsg(mainId, subId, bodyLength) : nullptr) {}

Request::~Request() {
  const bool hasUnsentPacket = packet_ != nullptr;
  if (hasUnsentPacket) g_GameNetManager->ReleaseSendMsg(packet_);
}

Request& Request::Bytes(const void* data, size_t size) {
  if (!packet_) return *this;

  const bool fitsIntoBody = packet_->writePosition + size <= packet_->bodyLength;
  if (fitsIntoBody) {
    std::copy_n(static_cast<const uint8_t*>(data), size, packet_->body() + packet_->writePosition);
  }
  // The position advances even if the field doesn't fit, so that Send notices the wrong length.
  packet_->writePosition += size;
  return *this;
}

Request& Request::Text(std::string_view text, size_t width) {
  std::string field(engine::utf8::truncated(text, width - 1));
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
  if (packet_->writePosition != packet_->bodyLength) {
    Logger::LogError("Request %d/%d has %u bytes instead of %d", mainId, subId, packet_->writePosition,
                     packet_->bodyLength);
    return false;
  }

  // The request is unnecessary, because the data that it asks for have just arrived.
  if (isReplyBeingHandled(mainId, subId)) return false;

  Net::_SNetPacket* packet = std::exchange(packet_, nullptr);
  g_GameNetManager->SendOneMsg(packet);

  const bool blocksTouches = wait != Wait::None;
  const bool isReplyTracked = blocksTouches || onNoReply_ || context.has_value();
  if (isReplyTracked) {
    Data::markGivenUpRequests();
    Data::g_pendingRequests.push_back({.mainId = mainId,
                                       .subId = subId,
                                       .context = std::move(context),
                                       .onNoReply = std::move(onNoReply_),
                                       .blocksTouches = blocksTouches});
  }
  if (blocksTouches) beginWait(wait);
  return true;
}

}  // namespace Halvorn::GameNet
