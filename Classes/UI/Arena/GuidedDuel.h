#pragma once

// The *guided duel* is the first duel of a new player in the arena, and a part of the beginner's guide. The opponent is
// invented and does hardly any damage. The client simulates the duel without a server, so the player loses no attempt.
namespace Halvorn {

// Returns whether the player's next duel in the arena is the guided duel.
bool isGuidedDuelDue();

// Opens the page that announces the duel. After a moment, this page opens the battle page and calls playGuidedDuel.
void beginGuidedDuel();

// Simulates the duel and plays it back on the battle page, which must be open. If the page still waits for the record
// of another battle, the duel begins after this record has arrived.
void playGuidedDuel();

}  // namespace Halvorn
