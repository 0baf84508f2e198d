#pragma once

// The first fight of a newcomer to the arena, in which nothing can be lost: three masters of the configuration take it
// easy on him. It is fought on the device; no server knows of it, so it costs and brings nothing.
namespace Halvorn {

bool isGuidedDuelDue();
void beginGuidedDuel();  // both sides are introduced, and then it is played
void playGuidedDuel();   // on the battle page, which tells in a popup how it ended

}  // namespace Halvorn
