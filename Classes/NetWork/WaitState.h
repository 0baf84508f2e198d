#pragma once

#include <any>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

// The player's wait for replies. GameNet::Request begins a wait, and GameNet::MessageTable ends it with the reply. In
// between, the wait overlay (Classes/Base/WaitLayer.h) blocks touches and shows a spinner. Main thread only.
namespace Halvorn::Data {

// --- The phases of a wait ---

// In the order in which they follow each other.
namespace WaitPhase {
enum Phase : uint8_t {
  None = 0,
  RequestSent = 1,     // the overlay hasn't reacted yet
  OverlayWaiting = 3,  // the overlay counts the seconds
  ReplyHandled = 2,    // the overlay closes in a moment
};
}

// The current WaitPhase.
inline uint8_t g_Loading = WaitPhase::None;

// Seconds since the request, or since the overlay counted the last full second.
inline float g_Allsec = 0;
// The overlay shows the spinner once g_Allsec exceeds this value. A wait that begins with it shows the spinner at once.
inline constexpr float kSecondsBeforeSpinner = 1;

// Whether the server has sent anything since the last request that blocks touches. If it hasn't, the connection counts
// as lost when the player's wait takes too long.
inline bool g_isServerThere = false;

// Whether a screen has called ignoreRepeatedTaps() during the wait. The overlay then calls it again when it closes,
// because the reply, too, changes what lies under the player's finger.
inline bool g_changesGround = false;

// Returns whether the player waits for a reply. This is already false in the moment between a reply and the closing of
// the overlay.
inline bool isWaiting() { return g_Loading == WaitPhase::RequestSent || g_Loading == WaitPhase::OverlayWaiting; }

// Restarts the time limit of the current wait, because the connection has made progress.
void beginWaitAnew();

// --- Pending requests ---

// A request whose reply is still to come.
struct PendingRequest {
  uint8_t mainId = 0;
  uint8_t subId = 0;
  std::any about = {};                   // the request context: see GameNet::findRequestContext
  std::function<void()> onNoReply = {};  // see GameNet::Request::IfNoReply
  bool holdsTouches = false;             // touches are blocked until the reply arrives
  bool isGivenUp = false;                // the player has stopped waiting for the reply
};

// The pending requests, oldest first. The server replies to them, or refuses them, in the same order. Requests that
// neither block touches nor have a context or a callback are not in the list.
inline std::vector<PendingRequest> g_pendingRequests;

// The request whose reply is being handled. Its ids are 0 if no message is being handled.
inline PendingRequest g_answeredRequest{};

// Marks the requests that the player has stopped waiting for: if touches are no longer blocked, these are all pending
// requests that blocked them.
void markGivenUpRequests();

// The following functions remove pending requests that will get no reply, and call their onNoReply.

void endOldestRequests(size_t count);

// Ends all pending requests and the player's wait.
void endWait();

// Handles a refusal. The server doesn't say which request it refuses, so this function assumes the oldest one. If the
// player waits for this request, all pending requests end. Otherwise only this request ends, and the player goes on
// waiting for the others.
void endRefused();

}  // namespace Halvorn::Data
