#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <iterator>
#include <vector>

// Whether the player waits for an answer, and to what. A request arms it, the dispatcher marks it handled, and the wait
// overlay, which blocks touches and shows the spinner, reads it once a frame. Main thread.
namespace Halvorn::Data {

inline uint8_t g_Loading = 0;  // 0 idle, 1 request sent, 3 overlay waiting, 2 reply handled
inline float g_Allsec = 0;     // seconds waited; a request that starts at 1.0 shows the spinner at once

// The requests that have no answer yet. Answers and refusals come in the same order, so the player waits for the last
// one.
struct PendingRequest {
  uint8_t mainId = 0, subId = 0;
  std::any about = {};  // what the answer does not repeat, but has to know; see GameNet::findRequestContext
  std::function<void()> unanswered = {};  // see Request::IfNoReply
  bool holdsTouches = false;              // until the answer is there
  bool isLate = false;                    // the player has given it up, and does something else
};
inline std::vector<PendingRequest> g_pendingRequests;
inline bool g_isServerThere = false;  // something has come since the last request
inline bool g_changesGround = false;  // the answer, too, brings something else under the finger: see ignoreRepeatedTaps
inline PendingRequest g_answeredRequest{};  // the request whose answer is being handled; 0/0 for none

inline bool isWaiting() { return g_Loading == 1 || g_Loading == 3; }
// What the player waits for gets on: it has the whole time again.
inline void beginWaitAnew() {
  if (isWaiting()) g_Loading = 1;
}
// Whose touches pass again without an answer has given up what he waited for.
inline void noticeLateOnes() {
  for (PendingRequest& request : g_pendingRequests) {
    request.isLate |= request.holdsTouches && g_Loading == 0;
  }
}

// No answer comes any more to the oldest requests, so many of them.
inline void endOldest(size_t count) {
  const auto end = g_pendingRequests.begin() + static_cast<ptrdiff_t>(count);
  const std::vector<PendingRequest> ended(std::make_move_iterator(g_pendingRequests.begin()),
                                          std::make_move_iterator(end));
  g_pendingRequests.erase(g_pendingRequests.begin(), end);
  for (const PendingRequest& request : ended) {
    if (request.unanswered) request.unanswered();
  }
}
// Nor to any other: the connection is lost, or something was refused.
inline void endWait() {
  endOldest(g_pendingRequests.size());
  if (g_Loading != 0) g_Loading = 2;
}
// A refusal names no request. It is that of the oldest one when nobody waits for that, or no longer, and the player
// goes on waiting for the others; or else it ends the wait.
inline void endRefused() {
  if (g_pendingRequests.empty() || (g_pendingRequests.front().holdsTouches && !g_pendingRequests.front().isLate))
    return endWait();
  endOldest(1);
}

}  // namespace Halvorn::Data
