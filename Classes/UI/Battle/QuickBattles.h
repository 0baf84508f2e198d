#pragma once

namespace Halvorn {

// *Quick battles* are a series of twenty idle battles of the current chapter, whose results the player gets at once. He
// can start several series a day. The first ones are free, and the others cost ingots.

// Returns whether the player can start quick battles now without paying.
bool areQuickBattlesFree();

// Asks the player whether he wants to start quick battles, and starts them if he agrees. If he can't start any, shows
// the reason as a tip.
void offerQuickBattles();

}  // namespace Halvorn
