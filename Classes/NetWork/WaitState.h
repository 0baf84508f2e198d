#pragma once

#include <cstdint>

// Whether the player waits for an answer. A request arms it, the dispatcher marks it handled, and the wait overlay,
// which blocks touches and shows the spinner, reads it once a frame. Main thread.
namespace Halvorn::Data {

inline uint8_t g_Loading = 0;  // 0 idle, 1 request sent, 3 overlay waiting, 2 reply handled
inline float g_Allsec = 0;     // seconds waited; a request that starts at 1.0 shows the spinner at once

}  // namespace Halvorn::Data
