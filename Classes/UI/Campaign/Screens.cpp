#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Upward.h"
#include "Classes/UI/Campaign/DreamlandEndLayer.h"
#include "Classes/UI/Campaign/DreamlandPowersLayer.h"
#include "Classes/UI/Campaign/DreamlandRankLayer.h"
#include "Classes/UI/Campaign/HDBaiHuaGuLayer.h"
#include "Classes/UI/Campaign/HDExchangeLayer.h"
#include "Classes/UI/Campaign/HDExchangeQuantityLayer.h"
#include "Classes/UI/Campaign/HDQMHJLayer.h"
#include "Classes/UI/Campaign/LDLHLayer.h"
#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"
#include "Classes/UI/Campaign/NobleBattleLayer.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "Classes/UI/Campaign/SaoDangLayer.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Campaign/SweepResult.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerCampaignScreens() {
  Screens::add<CStoryMainLayer>("CStoryMainLayer", Page::StoryMap);
  Screens::add<CBattleOffLineResultLayer>("CBattleOffLineResultLayer");
  Screens::add<CQiyuLayer>("CQiyuLayer", Page::Adventures);
  Screens::add<CLDLHLayer>("CLDLHLayer");
  Screens::add<CLDLHSaoDangLayer>("CLDLHSaoDangLayer");
  Screens::add<CHDQMHJLayer>("CHDQMHJLayer");
  Screens::add<DreamlandPowersLayer>("DreamlandPowersLayer");
  Screens::add<DreamlandRankLayer>("DreamlandRankLayer");
  Screens::add<DreamlandEndLayer>("DreamlandEndLayer");
  Screens::add<CHDBaiHuaGuLayer>("CHDBaiHuaGuLayer");
  Screens::add<CResetMessageBox>("CResetMessageBox");
  Screens::add<CHDExchangeLayer>("CHDExchangeLayer");
  Screens::add<CHDExchangeQuantityLayer>("CHDExchangeQuantityLayer");
  Screens::add<CNobleBattleLayer>("CNobleBattleLayer", Page::NobleHouse);
  Screens::add<CSaoDangLayer>("CSaoDangLayer");
  Data::g_Upward.stageSweep = advanceStageSweep;
  Screens::everySecond([](int passed) { Data::g_player.updataTaskTime(passed); });
}

}  // namespace Halvorn
