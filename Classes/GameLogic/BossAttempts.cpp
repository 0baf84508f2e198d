/*
 * Carries the cost of a victory from the arrival of its record to the end of the playback, as one
 * flag in `g_campaign`.
 */
#include "Classes/GameLogic/BossAttempts.h"

#include <utility>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"

namespace Halvorn::Data {

void setBossAttempts(int32_t attemptsLeft) {
  g_player.bossAttempts = attemptsLeft;
  g_campaign.takesBossAttempt = false;
}

void deferBossAttempt() { g_campaign.takesBossAttempt = true; }

void takeDeferredBossAttempt() {
  // Clears the flag even if no attempts are left, so a second call subtracts nothing.
  const bool isAttemptDue = std::exchange(g_campaign.takesBossAttempt, false);
  if (isAttemptDue && g_player.bossAttempts > 0) --g_player.bossAttempts;
}

}  // namespace Halvorn::Data
