/*
 * Connects the hero screens to the rest of the game, so that other areas can reach them without
 * including their classes. One function registers three kinds of entry: pages under a page id,
 * parts that layouts create by class name, and callbacks that open popups. It has to run before
 * any of these is requested.
 */
#include "Classes/Base/Screens.h"

#include "Classes/Extern/Things.h"
#include "Classes/UI/Heroes/HeroChuanGongLayer.h"
#include "Classes/UI/Heroes/HeroDetailLayer.h"
#include "Classes/UI/Heroes/HeroGenHuanLayer.h"
#include "Classes/UI/Heroes/HeroJinjieLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Heroes/HeroListLayer.h"
#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/MercenaryLayer.h"
#include "Classes/UI/Heroes/MercenaryOptLayer.h"
#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"
#include "Classes/UI/Heroes/MercenarySpecialPYLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {
namespace {

namespace titles {  // text ids
constexpr int heroes = 1582, partners = 1690, heroList = 1565, powerTransfer = 1644, lineup = 1634, training = 1002;
}

// Has to match the position of Page::Heroes in kPages of BottomBar.cpp, counted from 0: Hub is 0,
// Battle is 1, Heroes is 2.
constexpr int kHeroesTab = 2;  // index in the tab bar

}  // namespace

void registerHeroesScreens() {
  // Pages.
  Screens::add<CHeroLayer>(Page::Heroes, {.title = titles::heroes, .tab = kHeroesTab});
  Screens::add<CMercenaryLayer>(Page::Partners, {.title = titles::partners, .tab = kHeroesTab});
  // The `back` values form a chain: Training and PowerTransfer lead to HeroList, and HeroList
  // leads to Heroes.
  Screens::add<CHeroListLayer>(Page::HeroList, {.title = titles::heroList, .tab = kHeroesTab, .back = Page::Heroes});
  Screens::add<CHeroGenHuanLayer>(Page::HeroPicker,
                                  {.title = titles::heroList, .tab = kHeroesTab, .isForChoosing = true});
  Screens::add<CHeroChuanGongLayer>(Page::PowerTransfer,
                                    {.title = titles::powerTransfer, .tab = kHeroesTab, .back = Page::HeroList});
  Screens::add<CHeroJinjieLayer>(Page::Lineup, {.title = titles::lineup, .tab = kHeroesTab, .back = Page::Heroes});
  Screens::add<CHeroPYBaseLayer>(Page::Training,
                                 {.title = titles::training, .tab = kHeroesTab, .back = Page::HeroList});

  // Parts of screens. The layouts of the screens create them by their class names.
  Screens::add<CPartnerPanel>();
  // CPartnerPanel has a part of this type, so the panel depends on this entry too.
  Screens::add<CHeroProps>();
  Screens::add<CHeroCard>();
  Screens::add<CHeroDetailInfo>();
  Screens::add<CHeroYSBtnLayer>();
  Screens::add<CMercenaryOptLayer>();
  Screens::add<CMercenarySpecialPYLayer>();
  Screens::add<CEnhancementRow>();

  // Popups that other areas open.
  Screens::addSharedPopup(Screens::SharedPopup::PartnerTraining,
                          [](uint64_t heroUid) { openPopup<CMercenaryPeiyangLayer>(heroUid); });
  // The popup is created when the callback runs, not during registration.
  onOpenThingInfo(Thing::Hero, [](const Thing& hero) { openPopup<CHeroInfoBgLayer>(hero); });
}

}  // namespace Halvorn
