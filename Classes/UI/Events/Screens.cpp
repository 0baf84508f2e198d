#include "Classes/Base/Screens.h"

#include "Classes/GameLogic/Net/WorldBoss.h"
#include "Classes/UI/Events/BossDetailLayer.h"
#include "Classes/UI/Events/BossFinishedLayer.h"
#include "Classes/UI/Events/BossHurtLayer.h"
#include "Classes/UI/Events/BossIntroLayer.h"
#include "Classes/UI/Events/BossRankLayer.h"
#include "Classes/UI/Events/MammonLevelUpLayer.h"
#include "Classes/UI/Events/RedPackLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEventsScreens() {
  Screens::add<TapMammonLayer>("CTapMammonLayer");
  Screens::add<MammonLevelUpLayer>("MammonLevelUpLayer");
  Screens::add<RedPackLayer>("RedPackLayer");

  Screens::add<CBossIntroLayer>("CBossIntroLayer", Page::BossIntro);
  Screens::add<CBossDetailLayer>("CBossDetailLayer", Page::BossDetail);
  Screens::add<CBossRankLayer>("CBossRankLayer");
  Screens::add<CBossRankRow>("CBossRankRow");
  Screens::add<CBossHurtLayer>("CBossHurtLayer");
  Screens::add<CBossFinishedLayer>("CBossFinishedLayer");
  Screens::everyFrame(Screens::Moment::Countdown, GameNet::TickBossTime);
}

}  // namespace Halvorn
