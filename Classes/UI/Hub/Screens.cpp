#include "Classes/UI/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/UI/Hub/BottomBar.h"
#include "Classes/UI/Hub/FrontHeroSelectedLayer.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "Classes/UI/Hub/RoleInfoLayer.h"
#include "Classes/UI/Hub/TopBars.h"

namespace Halvorn {

void registerHubScreens() {
  Screens::add<CMainLayer>("CMainLayer", Page::Hub);
  Screens::add<CMainBottomLayer>("CMainBottomLayer");
  Screens::add<CMainTopLayer>("CMainTopLayer");
  Screens::add<CMainTopLayerX>("CMainTopLayerX");
  Screens::add<CRoleInfoLayer>("CRoleInfoLayer");
  Screens::add<CFrontHeroSelectedLayer>("CFrontHeroSelectedLayer");
  Screens::add<CGameLayer>("CRoleListBackLayer");
  Screens::addClosing(stopRedPackets);
}

}  // namespace Halvorn
