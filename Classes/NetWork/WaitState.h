#pragma once

#include <cstdint>

// Whether the player waits for an answer, and to what. A request arms it, the dispatcher marks it handled, and the wait
// overlay, which blocks touches and shows the spinner, reads it once a frame. Main thread.
namespace Halvorn::Data {

inline uint8_t g_Loading = 0;  // 0 idle, 1 request sent, 3 overlay waiting, 2 reply handled
inline float g_Allsec = 0;     // seconds waited; a request that starts at 1.0 shows the spinner at once

// The request that the player waits for. Answers come in the order of the requests, so it is always the last one.
struct Awaited {
  uint8_t mainId, subId;
  bool isServerThere = false;  // something else has come meanwhile
};
inline Awaited g_Awaited{};

inline bool isWaiting() { return g_Loading == 1 || g_Loading == 3; }
// The answer is here, or it won't come any more.
inline void endWait() {
  if (g_Loading != 0) g_Loading = 2;
}

}  // namespace Halvorn::Data
