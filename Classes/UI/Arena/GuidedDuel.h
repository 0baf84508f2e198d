#pragma once

// The *guided duel* is the first duel of a new player in the arena, and a part of the beginner's guide. The opponent is
// invented, and his heroes do hardly any damage. The client simulates the duel without a server, so it costs no attempt
// and doesn't change the player's rank.
namespace Halvorn {

// Returns whether the player's next duel in the arena is the guided duel.
bool isGuidedDuelDue();

// Opens the page that introduces both sides. After a moment, that page opens the battle page and calls playGuidedDuel.
void beginGuidedDuel();

// Simulates the duel and plays it back on the battle page, which must be open. At the end, a popup shows the result. If
// the page still waits for the record of another battle, the duel begins after this record has arrived.
void playGuidedDuel();

}  // namespace Halvorn
