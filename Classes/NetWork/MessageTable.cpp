#include "Classes/NetWork/MessageTable.h"

#include <algorithm>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::GameNet {

void MessageTable::Register(uint8_t subId, Handler handler, std::initializer_list<uint8_t> requests) {
  if (!HALVORN_CHECK(subId < handlers_.size(), refusal_)) return;
  if (handlers_[subId]) {
    Logger::LogError("%d/%d has a handler already, and keeps it", mainId_, subId);
    return;
  }
  handlers_[subId] = handler;
  for (const uint8_t request : requests) {
    answers_.emplace(request, subId);
  }
}

void MessageTable::Clear() {
  std::ranges::fill(handlers_, nullptr);
  answers_.clear();
}

// Ends the wait for the request that this reply answers.
Data::PendingRequest MessageTable::takeAnswered(uint8_t subId) const {
  auto& awaited = Data::g_pendingRequests;
  const auto isAnswered = [&](const Data::PendingRequest& request) {
    return request.mainId == mainId_ && (request.subId == subId || answers_.contains({request.subId, subId}));
  };
  const auto request = std::ranges::find_if(awaited, isAnswered);
  if (request == awaited.end()) {
    // What the servers tell by themselves, or in several messages, counts as asked for: whatever opens with it need not
    // ask again.
    const auto other = std::ranges::find(answers_, subId, &std::pair<uint8_t, uint8_t>::second);
    return {.mainId = mainId_, .subId = other == answers_.end() ? subId : other->first};
  }
  Data::PendingRequest answered = std::move(*request);
  // Who has asked for the same again waits for it.
  answered.isLate &= std::ranges::none_of(request + 1, awaited.end(), [&](const Data::PendingRequest& later) {
    return isAnswered(later) && !later.isLate;
  });
  // Nobody waits for what was asked in the background: who has asked for the same since has his own answer to come.
  const auto last = std::ranges::find_if(awaited.rbegin(), awaited.rend(), &Data::PendingRequest::holdsTouches);
  if (answered.holdsTouches && isAnswered(*last) && Data::g_Loading != 0) Data::g_Loading = 2;
  const auto before = static_cast<size_t>(request - awaited.begin());
  awaited.erase(request);
  Data::endOldest(before);  // answers come in order: these have none
  return answered;
}

void MessageTable::Dispatch(const Net::_SNetPacket& packet) const {
  const uint8_t subId = packet.subId;
  Data::g_isServerThere = true;
  Data::noticeLateOnes();
  // Before the handler runs, since that can send a request of its own, whose reply is yet to come.
  Data::g_answeredRequest = takeAnswered(subId);
  if (subId >= firstAccepted_ && subId < handlers_.size() && handlers_[subId]) {
    Net::Reader in(packet);
    handlers_[subId](in);
  }
  Data::g_answeredRequest = {};
}

}  // namespace Halvorn::GameNet
