#pragma once

#include "Classes/NetWork/Area.h"

namespace Halvorn::GameNet {

// Registers the handlers of every area.
void initializeMessages();

// Each file of messages ends with a function that registers its handlers. It is named here and in Messages.cpp, below
// the area to which it belongs.

// Login
void initialize_NMT_LS_Login(Area& area);
void initialize_NMT_GS_Login(Area& area);
// Hub
void registerPlayerNumbers(Area& area);
// Battle
void initialize_NMT_GS_BUFF(Area& area);
void initialize_NMT_GS_BATTLE(Area& area);
// Campaign
void registerBattleEvents(Area& area);
void registerNobleHouses(Area& area);
void registerDreamlandRanks(Area& area);
void registerAdventures(Area& area);
void registerHeraldry(Area& area);
// People
void registerPeople(Area& area);
void initialize_NMT_GS_CHAT(Area& area);
void initialize_NMT_GS_GM(Area& area);
void registerRanks(Area& area);
void initialize_NMT_GS_MAIL(Area& area);
// Heroes
void initialize_NMT_GS_HERO(Area& area);
void initialize_NMT_GS_Acupoint(Area& area);
// Equipment
void initialize_NMT_GS_EQUIP(Area& area);
void initialize_NMT_GS_ITEM(Area& area);
void registerItems(Area& area);
// Skills
void initialize_NMT_GS_SKILL(Area& area);
void registerCultivation(Area& area);
// Guild
void initialize_NMT_GS_Sociaty(Area& area);
void registerGuildDungeon(Area& area);
void initialize_NMT_GS_BusinessSkill(Area& area);
void initialize_NMT_GS_Convoy(Area& area);
// Arena
void registerArena(Area& area);
void registerSeason(Area& area);
// Shop
void registerShop(Area& area);
void registerRecharge(Area& area);
// Events
void registerTasks(Area& area);
void registerWealthGod(Area& area);
void registerOffers(Area& area);
void initialize_NMT_GS_REWARD(Area& area);
void registerBoardEvents(Area& area);
void initialize_NMT_GS_Lottery(Area& area);
void initialize_NMT_GS_WorldBoss(Area& area);
void initialize_NMT_GS_Oper(Area& area);
void initialize_NMT_GS_INVATE(Area& area);
void initialize_NMT_GS_RedPackage(Area& area);

}  // namespace Halvorn::GameNet
