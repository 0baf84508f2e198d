#pragma once

#include <any>
#include <cstdint>
#include <vector>

// Whether the player waits for an answer, and to what. A request arms it, the dispatcher marks it handled, and the wait
// overlay, which blocks touches and shows the spinner, reads it once a frame. Main thread.
namespace Halvorn::Data {

inline uint8_t g_Loading = 0;  // 0 idle, 1 request sent, 3 overlay waiting, 2 reply handled
inline float g_Allsec = 0;     // seconds waited; a request that starts at 1.0 shows the spinner at once

// The requests that have no answer yet. Answers come in the same order, so the player waits for the last one.
struct Awaited {
  uint8_t mainId, subId;
  std::any about;  // what the answer does not repeat, but has to know; see GameNet::asked
};
inline std::vector<Awaited> g_Awaited;
inline bool g_isServerThere = false;  // something has come since the last request
inline Awaited g_Answered{};          // the request whose answer is being handled; 0/0 for none

inline bool isWaiting() { return g_Loading == 1 || g_Loading == 3; }
// No answer comes any more: something was refused, or the connection is lost.
inline void endWait() {
  g_Awaited.clear();
  if (g_Loading != 0) g_Loading = 2;
}

}  // namespace Halvorn::Data
