#include "Classes/NetWork/MessageTable.h"

#include <algorithm>
#include <utility>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"

namespace Halvorn::GameNet {

void MessageTable::Register(uint8_t subId, Handler handler, std::initializer_list<uint8_t> otherRequests) {
  if (!HALVORN_CHECK(subId < handlers_.size(), assertionText_)) return;
  if (handlers_[subId]) {
    Logger::LogError("%d/%d has a handler already, and keeps it", mainId_, subId);
    return;
  }

  handlers_[subId] = handler;
  for (const uint8_t request : otherRequests) {
    replyRules_.insert({.request = request, .reply = subId});
  }
}

void MessageTable::Clear() {
  std::ranges::fill(handlers_, nullptr);
  replyRules_.clear();
}

void MessageTable::Dispatch(const Net::_SNetPacket& packet) const {
  Data::g_isServerThere = true;
  Data::markGivenUpRequests();

  // The handler can send a request of its own and begin a new wait. So the old wait must end before.
  const uint8_t subId = packet.subId;
  Data::g_answeredRequest = takeAnsweredRequest(subId);

  const bool isAccepted = subId >= firstSubId_ && subId < handlers_.size();
  if (isAccepted && handlers_[subId]) {
    Net::Reader in(packet);
    handlers_[subId](in);
  }
  Data::g_answeredRequest = {};
}

// Returns the sub id of the request that has this reply.
uint8_t MessageTable::findRequestOf(uint8_t replySubId) const {
  const auto rule = std::ranges::find(replyRules_, replySubId, &ReplyRule::reply);
  return rule == replyRules_.end() ? replySubId : rule->request;
}

// Removes the request that the message answers from the pending requests, and ends the player's wait for it.
Data::PendingRequest MessageTable::takeAnsweredRequest(uint8_t replySubId) const {
  std::vector<Data::PendingRequest>& pending = Data::g_pendingRequests;
  const auto isAnswered = [&](const Data::PendingRequest& request) {
    if (request.mainId != mainId_) return false;
    return request.subId == replySubId || replyRules_.contains({.request = request.subId, .reply = replySubId});
  };

  const auto request = std::ranges::find_if(pending, isAnswered);
  if (request == pending.end()) {
    // The server has sent the message by itself, or as a further part of a reply. It counts as a reply all the same, so
    // that a screen that opens with it doesn't request the same data again.
    return {.mainId = mainId_, .subId = findRequestOf(replySubId)};
  }
  Data::PendingRequest answered = std::move(*request);

  // If the player has repeated the request and waits for that one, its reply isn't late.
  const bool isAwaitedAgain = std::any_of(request + 1, pending.end(), [&](const Data::PendingRequest& later) {
    return isAnswered(later) && !later.isGivenUp;
  });
  if (isAwaitedAgain) answered.isGivenUp = false;

  // The player waits for the last request that blocks touches. The reply to a request in the background doesn't end
  // this wait, even if the player has sent the same request since: that one gets a reply of its own.
  if (answered.holdsTouches) {
    const auto awaited = std::ranges::find_if(pending.rbegin(), pending.rend(), &Data::PendingRequest::holdsTouches);
    const bool isWaitOver = isAnswered(*awaited);
    if (isWaitOver && Data::g_Loading != Data::WaitPhase::None) Data::g_Loading = Data::WaitPhase::ReplyHandled;
  }

  // Replies arrive in the order of the requests, so older requests get none.
  const auto olderRequests = static_cast<size_t>(request - pending.begin());
  pending.erase(request);
  Data::endOldestRequests(olderRequests);
  return answered;
}

}  // namespace Halvorn::GameNet
