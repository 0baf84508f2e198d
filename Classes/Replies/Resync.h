#pragma once

#include "Classes/NetWork/Reader.h"

// After a lost connection, the client logs in again while the player stays in the game. The server then sends the same
// messages as after any login, and the client compares them with its own data. This is the *resync*.
namespace Halvorn::GameNet {

// Called when a new connection has replaced a lost one. Ends the reconnecting, and also the player's wait if the reply
// was lost with the former connection.
void onReconnected();

// Begins a resync. All objects and mails of the player are unconfirmed until the server sends them again.
void beginResync();

// Confirms the objects in a message that lists the player's objects. Takes a copy of the reader, so that the caller can
// still read the objects.
void confirmObjects(Net::Reader in);

// Called for each reply to a heartbeat. If it is the reply for which the resync waits, deletes everything that is still
// unconfirmed and updates the open screens.
void endResyncIfComplete();

}  // namespace Halvorn::GameNet
