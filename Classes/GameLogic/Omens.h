#pragma once

namespace Halvorn::Data {

// Whether the last exploration of the player's role has ended with good omens for the next one. No login tells of them,
// so that the device remembers it.
bool hasOmens();
void keepOmens(bool areGood);

}  // namespace Halvorn::Data
