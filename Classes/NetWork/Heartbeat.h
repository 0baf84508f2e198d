#pragma once

namespace Halvorn::Data {

// Whether the player is signed in to a game server. While this is set, the client sends heartbeats, and reconnects when
// it loses the connection.
inline bool g_bLoginServerHeartBeat = false;

// The same under a plain name.
inline bool isSignedIn() { return g_bLoginServerHeartBeat; }

}  // namespace Halvorn::Data
