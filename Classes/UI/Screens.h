#pragma once

namespace Halvorn {

// Each of these functions registers the screens of one folder of Classes/UI. They are defined in the Screens.cpp of the
// folder, and Screens::registerAll calls them.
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
