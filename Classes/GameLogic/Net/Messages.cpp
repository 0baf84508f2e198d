#include "Classes/GameLogic/Net/Messages.h"

#include "Classes/GameLogic/Net/Battle.h"
#include "Classes/GameLogic/Net/Heroes.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/GameLogic/Net/Player.h"
#include "Classes/GameLogic/Net/WealthGod.h"
#include "Classes/NetWork/Areas.h"

namespace Halvorn::GameNet {

void initializeMessages() {
  initializeGameMsgTypeHandle({
      {1, initialize_NMT_LS_Login},
      {2, initialize_NMT_GS_Login},
      {2, registerPlayerNumbers},
      {2, registerItems},
      {2, registerTasks},
      {2, registerWealthGod},
      {5, initialize_NMT_GS_HERO},
      {8, initialize_NMT_GS_BATTLE},
  });
}

}  // namespace Halvorn::GameNet
