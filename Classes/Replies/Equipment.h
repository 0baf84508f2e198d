#pragma once

namespace Halvorn::GameNet {

// Removes the pieces that the player doesn't own any more from those that he has picked, for example for the furnace.
// Pieces that he has picked since he sent the request stay picked.
void unpickMissingPieces();

}  // namespace Halvorn::GameNet
