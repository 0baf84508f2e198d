#include "Classes/Base/Screens.h"

#include "Classes/UI/Campaign/NobleBattleLayer.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr int storyMap = 1810, adventures = 1746, nobleHouses = 1615;
}

// Tabs of the bar at the bottom of the window. A page highlights the tab to which it belongs.
constexpr int kHubTab = 0;
constexpr int kBattleTab = 1;

}  // namespace

void registerCampaignScreens() {
  Screens::add<CStoryMainLayer>(Page::StoryMap, {.title = texts::storyMap, .tab = kBattleTab});
  Screens::add<CQiyuLayer>(Page::Adventures, {.title = texts::adventures, .tab = kHubTab});
  Screens::add<CNobleBattleLayer>(Page::NobleHouse, {.title = texts::nobleHouses, .tab = kHubTab});

  // Layouts from the servers use these names for the same classes.
  Screens::add<CQiyuLayer>("CHuodongLayer");
  Screens::add<CNobleBattleLayer>("NobleBattleLayer");
}

}  // namespace Halvorn
