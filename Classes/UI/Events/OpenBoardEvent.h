#pragma once

namespace Halvorn {

// Opens the popup of a board event: an offer or contest that runs for a limited time, and that the announcement board
// lists. Does nothing if the client has no popup for the event, or if the popup of another event is still open.
void openBoardEvent(int id);

}  // namespace Halvorn
