#pragma once

#include "Classes/NetWork/MessageTable.h"

namespace Halvorn::GameNet {

// Registers the handlers of all messages from the servers. The program calls this function once.
void initializeMessages();

// Each function below registers the handlers of one source file in this folder, and is at the end of that file. Every
// main id has a message table of its own, so a file with messages of several main ids has several functions.
//
// Only initializeMessages calls these functions. A new function must also be added to the list there. The names that
// begin with initialize_NMT are prescribed (see docs/names.md).

// Login
void initialize_NMT_LS_Login(MessageTable& table);
void initialize_NMT_GS_Login(MessageTable& table);

// Hub
void registerPlayerNumbers(MessageTable& table);

// Battle
void initialize_NMT_GS_BUFF(MessageTable& table);
void initialize_NMT_GS_BATTLE(MessageTable& table);

// Campaign
void registerBattleEvents(MessageTable& table);
void registerNobleHouses(MessageTable& table);
void registerDreamlandRanks(MessageTable& table);
void registerAdventures(MessageTable& table);
void registerHeraldry(MessageTable& table);

// People
void registerPeople(MessageTable& table);
void initialize_NMT_GS_CHAT(MessageTable& table);
void initialize_NMT_GS_GM(MessageTable& table);
void registerRanks(MessageTable& table);
void initialize_NMT_GS_MAIL(MessageTable& table);

// Heroes
void initialize_NMT_GS_HERO(MessageTable& table);
void initialize_NMT_GS_Acupoint(MessageTable& table);

// Equipment
void initialize_NMT_GS_EQUIP(MessageTable& table);
void registerGemSlots(MessageTable& table);
void registerForge(MessageTable& table);
void initialize_NMT_GS_ITEM(MessageTable& table);
void registerItems(MessageTable& table);

// Skills
void initialize_NMT_GS_SKILL(MessageTable& table);
void registerCultivation(MessageTable& table);

// Guild
void initialize_NMT_GS_Sociaty(MessageTable& table);
void registerGuildDungeon(MessageTable& table);
void initialize_NMT_GS_BusinessSkill(MessageTable& table);
void initialize_NMT_GS_Convoy(MessageTable& table);

// Arena
void registerArena(MessageTable& table);
void registerSeason(MessageTable& table);

// Shop
void registerShop(MessageTable& table);
void registerRecharge(MessageTable& table);

// Events
void registerTasks(MessageTable& table);
void registerWealthGod(MessageTable& table);
void registerOffers(MessageTable& table);
void registerBoardEvents(MessageTable& table);
void initialize_NMT_GS_REWARD(MessageTable& table);
void initialize_NMT_GS_Lottery(MessageTable& table);
void initialize_NMT_GS_WorldBoss(MessageTable& table);
void initialize_NMT_GS_Oper(MessageTable& table);
void initialize_NMT_GS_INVATE(MessageTable& table);
void initialize_NMT_GS_RedPackage(MessageTable& table);

}  // namespace Halvorn::GameNet
