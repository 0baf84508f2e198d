#include "Classes/Requests/WorldBoss.h"

#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_events;

bool Send_NET_GS_Boss_Open_Status() { return g_events.canSycBossTime && Request(19, 3).Send(); }
bool requestBossRanking(Wait wait) { return Request(19, 2, 4).I32(g_events.iBossId).Send(wait); }
bool applyForBoss(bool applies) { return Request(19, 6, 1).U8(applies).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
