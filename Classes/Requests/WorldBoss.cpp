/*
 * Sends the world boss requests, which share main id 19 and partly depend on the boss state in
 * g_events.
 */
#include "Classes/Requests/WorldBoss.h"

#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_events;

namespace {

enum WorldBossRequest : uint8_t { Ranking = 2, State = 3, Automatic = 6 };

}  // namespace

bool Send_NET_GS_Boss_Open_Status() {
  if (!g_events.canSycBossTime) return false;
  return Request(19, State).Send();
}

// The boss id is read at the call, so g_events must already hold it.
bool requestBossRanking(Wait wait) { return Request(19, Ranking, 4).I32(g_events.iBossId).Send(wait); }

bool requestAutomaticBossAttacks(bool isOn) {
  return Request(19, Automatic, 1).U8(isOn).Send(Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn::GameNet
