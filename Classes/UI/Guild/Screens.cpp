#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Guild/GHListLayer.h"
#include "Classes/UI/Guild/GHMainLayer.h"
#include "Classes/UI/Guild/GHRankListLayer.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerGuildScreens() {
  Screens::add<CGHMainLayer>("CGHMainLayer", Page::GuildHall);
  Screens::add<CGHListLayer>("CGHListLayer", Page::GuildList);
  Screens::add<CGHRankListLayer>("CGHRankListLayer", Page::GuildRanks);  // nothing opens it
  Screens::add<CGHTeamPlace>("CGHTeamPlace");
  Screens::everySecond(TickBusinessTime);
  Screens::everySecond([](int passed) { Data::g_united.CountDownUnitedChapter(passed); });
}

}  // namespace Halvorn
