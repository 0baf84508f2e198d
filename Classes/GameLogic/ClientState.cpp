#include "Classes/GameLogic/ClientState.h"

#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::Data {

namespace {
const StartValues g_waitStart(g_Loading, g_Allsec);
}

void ReInitializeData() {
  StartValues::RestoreAll();
  g_bLoginServerHeartBeat = false;
  g_pTuPoHero.reset();
  g_pBianYiHero.reset();
}

}  // namespace Halvorn::Data
