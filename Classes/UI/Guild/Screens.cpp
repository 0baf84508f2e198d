#include "Classes/Base/Screens.h"

#include "Classes/UI/Guild/GHListLayer.h"
#include "Classes/UI/Guild/GHMainLayer.h"
#include "Classes/UI/Guild/GHRankListLayer.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerGuildScreens() {
  Screens::add<CGHMainLayer>(Page::GuildHall, {.title = 944, .tab = 0});
  Screens::add<CGHListLayer>(Page::GuildList, {.title = 944, .tab = 0});
  Screens::add<CGHRankListLayer>(Page::GuildRanks, {.title = 1843, .tab = 0, .back = Page::Hub});  // nothing opens it
  Screens::add<CGHTeamPlace>();
}

}  // namespace Halvorn
