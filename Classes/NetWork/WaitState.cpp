#include "Classes/NetWork/WaitState.h"

#include <iterator>

namespace Halvorn::Data {

void restartWait() {
  // In the phase RequestSent, the wait overlay starts its time limit anew.
  if (isWaiting()) g_Loading = WaitPhase::RequestSent;
}

void markGivenUpRequests() {
  const bool areTouchesBlocked = g_Loading != WaitPhase::None;
  if (areTouchesBlocked) return;
  for (PendingRequest& request : g_pendingRequests) {
    if (request.blocksTouches) request.isGivenUp = true;
  }
}

void endOldestRequests(size_t count) {
  // The requests are removed from the list first, because their callbacks can add new ones.
  const auto begin = g_pendingRequests.begin();
  const auto end = begin + static_cast<ptrdiff_t>(count);
  const std::vector<PendingRequest> endedRequests(std::make_move_iterator(begin), std::make_move_iterator(end));
  g_pendingRequests.erase(begin, end);

  for (const PendingRequest& request : endedRequests) {
    if (request.onNoReply) request.onNoReply();
  }
}

void endPendingRequests() {
  endOldestRequests(g_pendingRequests.size());
  if (g_Loading != WaitPhase::None) g_Loading = WaitPhase::ReplyHandled;
}

void endRefusedRequest() {
  // The player can be waiting even if no request is pending. If the server has replied to a later request in the
  // background, the awaited request has ended without a reply, but the wait hasn't. So the wait must end here.
  if (g_pendingRequests.empty()) return endPendingRequests();

  const PendingRequest& refused = g_pendingRequests.front();
  const bool isPlayerWaiting = refused.blocksTouches && !refused.isGivenUp;
  if (isPlayerWaiting) return endPendingRequests();
  endOldestRequests(1);
}

}  // namespace Halvorn::Data
