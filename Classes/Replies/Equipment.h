#pragma once

namespace Halvorn::GameNet {

// The player can pick several pieces of equipment, for example for the furnace. This function removes the pieces that
// he doesn't own any more from the picked ones. Those that he has picked since he sent the request stay.
void unpickMissingPieces();

}  // namespace Halvorn::GameNet
