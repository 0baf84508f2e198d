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

// Phases of a wait. They follow each other in the order of this list, not in the order of their numbers.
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

// Stopwatch of the wait overlay, in seconds. It restarts with each request that blocks touches, and after each second
// of the wait.
inline float g_Allsec = 0;
// The spinner appears when g_Allsec exceeds this value. To show the spinner at once, a request sets g_Allsec to this
// value.
inline constexpr float kSecondsBeforeSpinner = 1;

// Whether any message has arrived since the last request that blocks touches. If none has arrived when the player has
// waited too long, the wait overlay treats the connection as lost.
inline bool g_isServerResponding = false;

// Whether a screen has called ignoreRepeatedTaps() during the wait. If so, the wait overlay ignores quick taps for
// another moment when it closes, because the reply may have changed what lies under the player's finger.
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

// The pending requests, oldest first. The server replies to them, or refuses them, in the same order. A request is only
// in this list if it blocks touches, or has a context or a callback.
inline std::vector<PendingRequest> g_pendingRequests;

// The request whose reply is being handled. Its ids are 0 if no message is being handled.
inline PendingRequest g_answeredRequest{};

// Sets `isGivenUp` of the requests for which the player has stopped waiting: once touches are no longer blocked, these
// are all pending requests that have blocked them. Called whenever a message arrives or a request joins the list.
void markGivenUpRequests();

// --- Requests that get no reply ---
//
// To end a request means to remove it from the list of pending requests, and then to call its onNoReply.

// Ends the `count` oldest requests.
void endOldestRequests(size_t count);

// Ends all requests, and the player's wait.
void endPendingRequests();

// Handles a refusal, which is the message with which the server rejects a request. A refusal doesn't say which request
// is meant, so this function assumes the oldest one. If the player is waiting for the oldest request, ends all requests
// and the wait. Otherwise ends only this request, and the player's wait for a later one continues.
void endRefusedRequest();

}  // namespace Halvorn::Data
