#include "Classes/GameLogic/BossAttempts.h"

#include <utility>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"

namespace Halvorn::Data {

void setBossAttempts(int32_t left) {
  g_player.bossAttempts = left;
  g_campaign.takesBossAttempt = false;
}

void beginBossVictory() { g_campaign.takesBossAttempt = true; }

void endBossVictory() {
  if (std::exchange(g_campaign.takesBossAttempt, false) && g_player.bossAttempts > 0) --g_player.bossAttempts;
}

}  // namespace Halvorn::Data
