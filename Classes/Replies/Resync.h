#pragma once

#include "Classes/NetWork/Reader.h"

// After a lost connection, the client logs in again while the player stays in the game. The server then sends the same
// messages as after any login, and the client compares them with its own data. This is the *resync*.
namespace Halvorn::GameNet {

// Called when the server has accepted the login after a lost connection. Ends the reconnecting. If the player still
// waits for a reply that was lost with the former connection, also ends his wait.
void onReconnected();

// Begins a resync. All objects and mails of the player are unconfirmed until the server sends them again.
void beginResync();

// Confirms the objects in a message that lists the player's objects. Takes a copy of the reader, so that the caller can
// still read the objects.
void confirmObjects(Net::Reader in);

// Called for each reply to a heartbeat. If the resync has waited for this reply, deletes everything that is still
// unconfirmed, and updates the open screens.
void endResyncIfComplete();

}  // namespace Halvorn::GameNet
