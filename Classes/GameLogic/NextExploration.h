#pragma once

namespace Halvorn::Data {

// The reply to an exploration says whether the next one will find more than usual. The server doesn't repeat this at a
// login, so the client stores it in a file, for each role that has played on this device.
bool isNextExplorationBetter();
void saveIsNextExplorationBetter(bool isBetter);

}  // namespace Halvorn::Data
