#pragma once

#include <cstdint>

// The player's remaining attempts at the bosses of chapters. A victory uses up one attempt.
//
// The server subtracts the attempt before it sends the record of the battle. The player sees the result only at the end
// of the playback, so the client subtracts the attempt then. If the server sends a new number in between, this number
// already takes the victory into account, and the client subtracts nothing.
namespace Halvorn::Data {

// Stores the number of remaining attempts, which the server has sent.
void setBossAttempts(int32_t attemptsLeft);

// Called when the record of a victory arrives. The next call of takeDeferredBossAttempt() then subtracts an attempt.
void deferBossAttempt();

// Subtracts the attempt that the last victory has cost, unless it is subtracted already.
void takeDeferredBossAttempt();

}  // namespace Halvorn::Data
