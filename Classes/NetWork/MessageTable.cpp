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
  Data::g_isServerResponding = true;
  Data::markGivenUpRequests();

  // The player's wait for this reply must end before the handler is called, because the handler can send a request and
  // begin a new wait.
  const uint8_t subId = packet.subId;
  Data::g_answeredRequest = endAnsweredRequest(subId);

  const bool isValidSubId = subId >= firstSubId_ && subId < handlers_.size();
  if (isValidSubId && handlers_[subId]) {
    Net::Reader in(packet);
    handlers_[subId](in);
  }
  Data::g_answeredRequest = {};
}

// Returns whether the message with this sub id is the reply to the request.
bool MessageTable::isReplyTo(const Data::PendingRequest& request, uint8_t replySubId) const {
  if (request.mainId != mainId_) return false;
  return request.subId == replySubId || replyRules_.contains({.request = request.subId, .reply = replySubId});
}

// Returns the sub id of the request that has this reply. If the rules contain several such requests, returns the lowest
// one. If they contain none, the request has the same sub id as the reply.
uint8_t MessageTable::requestSubIdOf(uint8_t replySubId) const {
  const auto rule = std::ranges::find(replyRules_, replySubId, &ReplyRule::reply);
  return rule == replyRules_.end() ? replySubId : rule->request;
}

// Ends the player's wait if this is the awaited reply. `answered` is the request that the reply answers. It must still
// be in the list of pending requests.
void MessageTable::endWaitFor(const Data::PendingRequest& answered, uint8_t replySubId) const {
  // The player never waits for the reply to a request in the background. Even if he is waiting for a later request with
  // the same ids, the server will send a second reply for that one.
  if (!answered.blocksTouches) return;

  // The player waits for the latest request that blocks touches. The search always finds one: at least `answered`.
  const auto& pending = Data::g_pendingRequests;
  const auto awaited = std::ranges::find_if(pending.rbegin(), pending.rend(), &Data::PendingRequest::blocksTouches);
  const bool isWaitOver = isReplyTo(*awaited, replySubId) && Data::g_Loading != Data::WaitPhase::None;
  if (isWaitOver) Data::g_Loading = Data::WaitPhase::ReplyHandled;
}

// Removes the request that the message answers from the list of pending requests, and returns it. Also ends the
// player's wait for this reply, and all requests that are older than the answered one.
Data::PendingRequest MessageTable::endAnsweredRequest(uint8_t replySubId) const {
  std::vector<Data::PendingRequest>& pending = Data::g_pendingRequests;
  const auto isAnswered = [&](const Data::PendingRequest& request) { return isReplyTo(request, replySubId); };
  const auto request = std::ranges::find_if(pending, isAnswered);
  if (request == pending.end()) {
    // The server has sent the message by itself or as a further part of a reply, or the request isn't in the list.
    //
    // Even so, the result has the ids of the request that this message would answer. If the message's handler opens a
    // screen that requests the same data, Request::Send recognises the ids and skips the unnecessary request.
    return {.mainId = mainId_, .subId = requestSubIdOf(replySubId)};
  }
  endWaitFor(*request, replySubId);

  // The player may have given up this request, but then sent the same one again. The reply isn't late in this case.
  const bool isAwaited = std::any_of(request, pending.end(), [&](const Data::PendingRequest& sameOrLater) {
    return isAnswered(sameOrLater) && !sameOrLater.isGivenUp;
  });
  Data::PendingRequest answered = std::move(*request);
  answered.isGivenUp = !isAwaited;

  // Replies arrive in the order of the requests, so older requests get no reply any more.
  const auto olderRequestCount = static_cast<size_t>(request - pending.begin());
  pending.erase(request);
  Data::endOldestRequests(olderRequestCount);
  return answered;
}

}  // namespace Halvorn::GameNet
