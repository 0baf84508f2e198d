#pragma once

#include <string>

#include "Classes/NetWork/Request.h"

// The boss that all players of a server fight together: main id 19. Attacks on him are battles (BattleEvents.cpp).
namespace Halvorn::GameNet {

bool Send_NET_GS_Boss_Open_Status();  // nothing before the server has told of him by itself
bool requestBossRanking(Wait wait = Wait::None);
constexpr const char* kBossRanking = "BossGotRank";  // news: it has come, and the player wants to see it
bool applyForBoss(bool applies);

// Somebody has struck the last blow.
void worldBossFell(const std::string& killer);

void TickBossTime(float dt);  // every frame: the two countdowns

}  // namespace Halvorn::GameNet
