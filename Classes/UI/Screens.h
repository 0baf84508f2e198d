#pragma once

namespace Halvorn {

// Each of these functions registers the screens of one folder of Classes/UI, and is defined in the Screens.cpp of this
// folder. Screens::registerAll calls all of them.
void registerLoginScreens();
void registerHubScreens();
void registerBattleScreens();
void registerCampaignScreens();
void registerPeopleScreens();
void registerHeroesScreens();
void registerEquipmentScreens();
void registerSkillsScreens();
void registerGuildScreens();
void registerArenaScreens();
void registerShopScreens();
void registerEventsScreens();

}  // namespace Halvorn
