#pragma once

// Each area adds its screens in its own Screens.cpp.
namespace Halvorn {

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
