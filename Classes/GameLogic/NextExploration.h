#pragma once

namespace Halvorn::Data {

// Whether the player's next exploration finds more than usual, according to the reply to the last one. A login doesn't
// repeat this, so it is stored in a file, for each role that has played on this device.
bool isNextExplorationBetter();
void keepNextExploration(bool isBetter);

}  // namespace Halvorn::Data
