#pragma once

#include "Classes/NetWork/Request.h"

// The boss that all players of a server fight together: main id 19. Attacks on him are battles, see Battle.h.
namespace Halvorn::GameNet {

bool Send_NET_GS_Boss_Open_Status();  // nothing before the server has told of him by itself
bool requestBossRanking(Wait wait = Wait::None);
bool applyForBoss(bool applies);

}  // namespace Halvorn::GameNet
