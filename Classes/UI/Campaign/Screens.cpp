#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Campaign/NobleBattleLayer.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Campaign/SaoDangLayer.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerCampaignScreens() {
  Screens::add<CStoryMainLayer>("CStoryMainLayer", Page::StoryMap);
  Screens::add<CQiyuLayer>("CQiyuLayer", Page::Adventures);
  Screens::add<CQiyuLayer>("CHuodongLayer");  // as layouts of the servers call it
  Screens::add<CNobleBattleLayer>("CNobleBattleLayer", Page::NobleHouse);
  Screens::add<CNobleBattleLayer>("NobleBattleLayer");
  Screens::everySecond([](int passed) {
    Data::g_player.updataTaskTime(passed);
    if (g_pSaoDangLayer) g_pSaoDangLayer->updateLayer();
  });
}

}  // namespace Halvorn
