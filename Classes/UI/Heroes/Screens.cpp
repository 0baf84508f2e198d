#include "Classes/Base/Screens.h"

#include "Classes/Extern/ShaixuanLayer.h"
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

void registerHeroesScreens() {
  Screens::add<CHeroLayer>(Page::Heroes, {.title = 1582, .tab = 2});
  Screens::add<CMercenaryLayer>(Page::Partners, {.title = 1690, .tab = 2});
  Screens::add<CPartnerPanel>();
  Screens::add<CHeroProps>();
  Screens::add<CHeroListLayer>(Page::HeroList, {.title = 1565, .tab = 2, .back = Page::Heroes});
  Screens::add<CHeroCard>();
  Screens::add<CHeroGenHuanLayer>(Page::HeroPicker, {.title = 1565, .tab = 2, .isForChoosing = true});
  Screens::add<CHeroChuanGongLayer>(Page::PowerTransfer, {.title = 1644, .tab = 2, .back = Page::HeroList});
  Screens::add<CHeroJinjieLayer>(Page::Lineup, {.title = 1634, .tab = 2, .back = Page::Heroes});
  Screens::add<CHeroDetailInfo>();
  Screens::add<CHeroPYBaseLayer>(Page::Training, {.title = 1002, .tab = 2, .back = Page::HeroList});
  Screens::add<CHeroYSBtnLayer>();
  Screens::add<CMercenaryOptLayer>();
  Screens::add<CMercenarySpecialPYLayer>();
  Screens::add<CEnhancementRow>();
  Screens::addSharedPopup(Screens::SharedPopup::PartnerTraining,
                          [](uint64_t hero) { openPopup<CMercenaryPeiyangLayer>(hero); });
  onOpenThingInfo(Thing::Hero, [](const Thing& hero) { openPopup<CHeroInfoBgLayer>(hero); });
}

}  // namespace Halvorn
