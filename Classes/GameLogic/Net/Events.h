#pragma once

#include <cstdint>
#include <functional>

namespace Halvorn::GameNet {

// For the open popup where a code is typed in: it closes with the reply, and empties this on leaving. Nothing is given
// while none is open.
inline std::function<void()> g_codeRedeemed;

}  // namespace Halvorn::GameNet
