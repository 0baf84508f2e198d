/*
 * Runs the shared registration first and then that of each folder, so the screens of a new folder
 * need a call added here.
 */
#include "Classes/UI/Screens.h"

#include "Classes/Base/Screens.h"

namespace Halvorn {

void Screens::registerAll() {
  addShared();
  registerLoginScreens();
  registerHubScreens();
  registerBattleScreens();
  registerCampaignScreens();
  registerPeopleScreens();
  registerHeroesScreens();
  registerEquipmentScreens();
  registerSkillsScreens();
  registerGuildScreens();
  registerArenaScreens();
  registerShopScreens();
  registerEventsScreens();
}

}  // namespace Halvorn
