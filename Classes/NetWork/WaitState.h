#pragma once

#include <any>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

// The player's wait for replies. GameNet::Request begins a wait, and GameNet::MessageTable ends it with the reply. In
// between, the wait overlay (Classes/Base/WaitLayer.h) blocks touches and shows a spinner. Main thread only.
namespace Halvorn::Data {

// --- The current wait ---

// The phases of a wait, in the order in which they follow each other. Their numbers have another order.
namespace WaitPhase {
enum Phase : uint8_t {
  None = 0,
  RequestSent = 1,     // the overlay doesn't block touches yet
  OverlayWaiting = 3,  // the overlay blocks touches
  ReplyHandled = 2,    // the overlay closes soon
};
}

// The current WaitPhase.
inline uint8_t g_Loading = WaitPhase::None;

// Returns whether the player waits for a reply. Once the reply was handled, this is false, although the overlay blocks
// touches for another moment.
inline bool isWaiting() { return g_Loading == WaitPhase::RequestSent || g_Loading == WaitPhase::OverlayWaiting; }

// Stopwatch of the overlay, in seconds. It restarts with each request that blocks touches, and after each second of the
// wait.
inline float g_Allsec = 0;
// The spinner appears when the stopwatch exceeds this value. To show it at once, a request starts the stopwatch here.
inline constexpr float kSecondsBeforeSpinner = 1;

// Whether any message has arrived since the last request that blocks touches. If not, and the player has waited too
// long, the overlay treats the connection as lost.
inline bool g_isServerResponding = false;

// Whether a screen has called ignoreRepeatedTaps() during the wait. The overlay then calls this function again when it
// closes, because the reply also changes what lies under the player's finger.
inline bool g_ignoresTapsAfterWait = false;

// Restarts the time limit of the current wait, because the connection has made progress.
void restartWait();

// --- Pending requests ---

// A request whose reply hasn't arrived yet.
struct PendingRequest {
  uint8_t mainId = 0;
  uint8_t subId = 0;
  std::any context = {};                 // the request context: see GameNet::findRequestContext
  std::function<void()> onNoReply = {};  // see GameNet::Request::IfNoReply
  bool blocksTouches = false;            // touches are blocked until the reply
  bool isGivenUp = false;                // the player has stopped waiting
};

// The pending requests, oldest first. The server replies to them, or refuses them, in the same order. The list lacks
// requests that neither block touches nor have a context or a callback.
inline std::vector<PendingRequest> g_pendingRequests;

// The request whose reply is being handled. Its ids are 0 if no message is being handled.
inline PendingRequest g_answeredRequest{};

// Marks all requests for which the player has stopped waiting as given up. These are the pending requests that have
// blocked touches, if touches aren't blocked any more. Called whenever a message arrives or a request joins the list.
void markGivenUpRequests();

// --- Requests that get no reply ---
//
// These functions remove pending requests from the list, and then call their onNoReply.

// Ends the oldest requests. `count` is their number.
void endOldestRequests(size_t count);

// Ends all requests, and the player's wait.
void endPendingRequests();

// Handles a refusal, which is the message with which the server rejects a request. It doesn't say which request is
// meant, so this function assumes the oldest one. If the player waits for it, ends all requests and the wait. Otherwise
// ends only the oldest request, and the player's wait for a later one continues.
void endRefusedRequest();

}  // namespace Halvorn::Data
