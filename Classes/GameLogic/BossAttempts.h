#pragma once

#include <cstdint>

// Attempts at the bosses of the chapters, of which a victory takes one. Servers have counted it before the player sees
// how the fight ends, and may have said so by then.
namespace Halvorn::Data {

void setBossAttempts(int32_t left);  // as a server counts them
void beginBossVictory();
void endBossVictory();

}  // namespace Halvorn::Data
