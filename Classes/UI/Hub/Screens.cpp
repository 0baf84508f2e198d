#include "Classes/UI/Screens.h"

#include "Classes/Base/Screens.h"
#include "Classes/UI/Hub/BottomBar.h"
#include "Classes/UI/Hub/FrontHeroSelectedLayer.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "Classes/UI/Hub/RoleInfoLayer.h"
#include "Classes/UI/Hub/TopBars.h"

namespace Halvorn {

void registerHubScreens() {
  constexpr int kHubTab = 0;
  Screens::add<CMainLayer>(Page::Hub, {.tab = kHubTab});

  // The bars.
  Screens::add<CMainBottomLayer>();
  Screens::add<CMainTopLayer>();
  Screens::add<CMainTopLayerX>();
  Screens::add<CRoleInfoLayer>();

  // Parts for layouts of the hub. The current layout doesn't contain them.
  Screens::add<CFrontHeroSelectedLayer>();
  Screens::add<CGameLayer>("CRoleListBackLayer");

  Screens::callAtLogout(stopRedPacketOffers);
}

}  // namespace Halvorn
