/*
 * Registers the event screens under their layer classes, in two groups. Those with a Page also get
 * a title and the highlighted tab, and some name the page to go back to. Those without one are
 * shown inside other screens, so they are registered by class alone.
 */
#include "Classes/Base/Screens.h"

#include "Classes/UI/Events/ActiveInviteLayer.h"
#include "Classes/UI/Events/ActiveLayer.h"
#include "Classes/UI/Events/BossDetailLayer.h"
#include "Classes/UI/Events/BossIntroLayer.h"
#include "Classes/UI/Events/ChickenLayer.h"
#include "Classes/UI/Events/HaoyouListLayer.h"
#include "Classes/UI/Events/HongbaoLayer.h"
#include "Classes/UI/Events/NewCharGiftLayer.h"
#include "Classes/UI/Events/VitalityLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {
namespace {

// Titles of the pages.
namespace texts {
constexpr int worldBoss = 1575, vitality = 1911, activities = 1966;
}

constexpr int kHubTab = 0;  // tab of the hub, which is highlighted while one of these pages is open

}  // namespace

void registerEventsScreens() {
  Screens::add<CVitalityLayer>(Page::Vitality, {.title = texts::vitality, .tab = kHubTab, .back = Page::Hub});

  // Both world boss pages share one title and set no back page, so that field keeps its default.
  Screens::add<CBossIntroLayer>(Page::WorldBossIntro, {.title = texts::worldBoss, .tab = kHubTab});
  Screens::add<CBossDetailLayer>(Page::WorldBoss, {.title = texts::worldBoss, .tab = kHubTab});

  Screens::add<CActiveLayer>(Page::Activities, {.title = texts::activities, .tab = kHubTab});
  // Has the same title as the activities page, to which it leads back.
  Screens::add<CHaoyouListLayer>(Page::InvitedPlayers,
                                 {.title = texts::activities, .tab = kHubTab, .back = Page::Activities});

  // Parts of other screens.
  Screens::add<CNewCharGiftLayer>();
  Screens::add<CActiveInviteLayer>();
  Screens::add<CHongbaoLayer>();
  Screens::add<CHongbaoInfoLayer>();
  Screens::add<CChickenLayer>();
}

}  // namespace Halvorn
