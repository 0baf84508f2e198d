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
  Screens::add<CMainLayer>("CMainLayer", 8);
  Screens::add<CMainBottomLayer>("CMainBottomLayer", 62);
  Screens::add<CMainTopLayer>("CMainTopLayer", 63);
  Screens::add<CMainTopLayerX>("CMainTopLayerX", 64);
  Screens::add<CRoleInfoLayer>("CRoleInfoLayer", 68);
  Screens::add<CFrontHeroSelectedLayer>("CFrontHeroSelectedLayer");
  Screens::add<CGameLayer>("CRoleListBackLayer");
  Screens::addClosing(stopRedPackets);
}

}  // namespace Halvorn
