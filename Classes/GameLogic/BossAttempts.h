#pragma once

#include <cstdint>

// The player's remaining attempts at the bosses of chapters. A victory uses up one.
//
// The server has counted a battle when it sends its record, but the player sees the end only after the playback. So the
// used attempt is subtracted then, unless the server has sent a new number since.
namespace Halvorn::Data {

// Stores the number that the server has sent.
void setBossAttempts(int32_t attemptsLeft);

// Remembers that the victory whose playback begins uses up an attempt.
void beginBossVictory();

// Subtracts that attempt. Does nothing if there is none.
void endBossVictory();

}  // namespace Halvorn::Data
