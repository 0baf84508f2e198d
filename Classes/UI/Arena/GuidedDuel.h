#pragma once

// The *guided duel*: the first duel of a new player in the arena. It is a part of the beginner's guide. His opponent is
// invented and does hardly any damage. The client simulates the duel without a server, so the duel neither costs nor
// brings anything.
namespace Halvorn {

// Returns whether the player's next duel in the arena is the guided duel.
bool isGuidedDuelDue();

// Opens the page that announces the duel. After a moment, this page opens the battle page and calls playGuidedDuel.
void beginGuidedDuel();

// Simulates the duel and plays it back on the battle page, which must have been opened. If a battle is requested whose
// record hasn't arrived yet, plays that battle first.
void playGuidedDuel();

}  // namespace Halvorn
