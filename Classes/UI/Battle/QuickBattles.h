#pragma once

namespace Halvorn {

// *Quick battles* are twenty idle battles of the current chapter, whose result the player gets at once. Each day, he
// can start them several times, and the first times are free.

// Returns whether the player can start quick battles now without paying.
bool areQuickBattlesFree();

// Asks the player whether he wants to start quick battles. If he can't, shows the reason as a tip.
void offerQuickBattles();

}  // namespace Halvorn
