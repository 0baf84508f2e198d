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
  Screens::add<CHeroLayer>("CHeroLayer", Page::Heroes);
  Screens::add<CMercenaryLayer>("CMercenaryLayer", Page::Partners);
  Screens::add<CPartnerPanel>("CPartnerPanel");
  Screens::add<CHeroProps>("CHeroProps");
  Screens::add<CHeroListLayer>("CHeroListLayer", Page::HeroList);
  Screens::add<CHeroCard>("CHeroCard");
  Screens::add<CHeroGenHuanLayer>("CHeroGenHuanLayer", Page::HeroPicker);
  Screens::add<CHeroChuanGongLayer>("CHeroChuanGongLayer", Page::PowerTransfer);
  Screens::add<CHeroJinjieLayer>("CHeroJinjieLayer", Page::Lineup);
  Screens::add<CHeroDetailInfo>("CHeroDetailInfo");
  Screens::add<CHeroPYBaseLayer>("CHeroPYBaseLayer", Page::Training);
  Screens::add<CHeroYSBtnLayer>("CHeroYSBtnLayer");
  Screens::add<CMercenaryOptLayer>("CMercenaryOptLayer");
  Screens::add<CMercenarySpecialPYLayer>("CMercenarySpecialPYLayer");
  Screens::add<CEnhancementRow>("CEnhancementRow");
  Screens::addDoor(Screens::Door::PartnerTraining, [](uint64_t hero) { openPopup<CMercenaryPeiyangLayer>(hero); });
  onOpenThing(Thing::Hero, [](const Thing& hero) { openPopup<CHeroInfoBgLayer>(hero); });
}

}  // namespace Halvorn
