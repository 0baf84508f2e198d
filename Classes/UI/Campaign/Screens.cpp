#include "Classes/Base/Screens.h"

#include "Classes/UI/Campaign/NobleBattleLayer.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerCampaignScreens() {
  Screens::add<CStoryMainLayer>(Page::StoryMap, {.title = 1810, .tab = 1});
  Screens::add<CQiyuLayer>(Page::Adventures, {.title = 1746, .tab = 0});
  Screens::add<CQiyuLayer>("CHuodongLayer");  // as layouts of the servers call it
  Screens::add<CNobleBattleLayer>(Page::NobleHouse, {.title = 1615, .tab = 0});
  Screens::add<CNobleBattleLayer>("NobleBattleLayer");
}

}  // namespace Halvorn
