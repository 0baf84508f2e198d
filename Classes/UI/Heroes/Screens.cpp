#include "Classes/Base/Screens.h"

#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerHeroesScreens() {
  Screens::add<CHeroLayer>("CHeroLayer", Page::Heroes);
  Screens::add<CPartnerPanel>("CPartnerPanel");
  Screens::add<CHeroProps>("CHeroProps");
  Screens::add<CHeroInfoLayer>("CHeroInfoLayer");
  Screens::add<CHeroJinjieDiLayer>("CHeroJinjieDiLayer");
  Screens::add<CHeroJinjieBitLayer>("CHeroJinjieBitLayer");
}

}  // namespace Halvorn
