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
  Screens::add<CMainLayer>(Page::Hub, {.tab = 0});
  Screens::add<CMainBottomLayer>();
  Screens::add<CMainTopLayer>();
  Screens::add<CMainTopLayerX>();
  Screens::add<CRoleInfoLayer>();
  Screens::add<CFrontHeroSelectedLayer>();
  Screens::add<CGameLayer>("CRoleListBackLayer");
  Screens::callAtLogout(stopRedPackets);
}

}  // namespace Halvorn
