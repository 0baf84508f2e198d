/*
 * Registers the battle layers with Screens, two of them under a page, along with a battle update
 * for each frame and a callback for the logout.
 */
#include "Classes/UI/Screens.h"

#include "Classes/Base/Screens.h"
#include "Classes/UI/Battle/BattleBeginLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/LevelUpLayer.h"

namespace Halvorn {

void registerBattleScreens() {
  Screens::add<CBattleLayer>(Page::Battle, {.tab = 1});
  Screens::add<CMercenaryCellBigLayer>();
  Screens::add<CLevelUpLayer>();
  Screens::add<CBattleBeginLayer>(Page::BattleBegin);

  Screens::callEveryFrame(Screens::Moment::Battle, [](float dt) {
    // Looks up the layer anew in each frame, and skips the update while the pointer is null.
    if (g_pBattleLayer) g_pBattleLayer->updateBattle(dt);
  });
  Screens::callAtLogout(cancelNewLevelFlash);
}

}  // namespace Halvorn
