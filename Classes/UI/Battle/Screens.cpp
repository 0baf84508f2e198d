#include "Classes/UI/Battle/Screens.h"

#include "Classes/Base/Screens.h"
#include "Classes/UI/Battle/BattleLayer.h"

namespace Halvorn {

void registerBattleScreens() {
  Screens::add<CBattleLayer>("CBattleLayer", 20);
  Screens::everyFrame(Screens::Moment::Battle, [](float dt) {
    if (g_pBattleLayer) g_pBattleLayer->updateBattle(dt);
  });
  Screens::addConfirmAction(5, [](int) {
    if (g_pBattleLayer) g_pBattleLayer->BuyFastBattleTimes();
  });
}

}  // namespace Halvorn
