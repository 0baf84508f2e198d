#pragma once

namespace Halvorn::Data {

// Set while the player is signed in to a game server: heartbeats go out, and a connection that the server drops is made
// again.
inline bool g_bLoginServerHeartBeat = false;

}  // namespace Halvorn::Data
