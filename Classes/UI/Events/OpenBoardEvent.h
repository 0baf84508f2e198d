#pragma once

namespace Halvorn {

// Opens the popup of a board event. A board event is an offer or a contest that runs for a limited time, and that the
// announcement board lists. Does nothing if the client has no popup for the event, or if the popup of any board event
// is still open.
void openBoardEvent(int id);

}  // namespace Halvorn
