#pragma once

namespace Halvorn::Data {

// Whether the player is signed in to a game server. While this is true, the client sends heartbeats, and it reconnects
// if the server closes the connection.
inline bool g_bLoginServerHeartBeat = false;

// Returns g_bLoginServerHeartBeat, under a name that says what it means.
inline bool isSignedIn() { return g_bLoginServerHeartBeat; }

}  // namespace Halvorn::Data
