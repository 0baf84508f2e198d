#pragma once

namespace Halvorn::Data {

// Whether the next exploration of the player's role finds more, as the last one has told. No login repeats it, so the
// device remembers it.
bool isNextExplorationBetter();
void keepNextExploration(bool isBetter);

}  // namespace Halvorn::Data
