/*
 * Ties each group of reply handlers to the main id under which its messages arrive. The rows pair
 * an id with a function, and initializeGameMsgTypeHandle receives them all in one list. Several
 * rows may share an id: registerPlayerNumbers, registerPeople and registerOffers all fill table 2,
 * so the numbers they register must not overlap.
 */
#include "Classes/Replies/Messages.h"

#include "Classes/NetWork/MessageTables.h"

namespace Halvorn::GameNet {

// The functions receive only a table and never see its main id, so the compiler can't notice a
// wrong number in a row. For example, {15, initialize_NMT_GS_Oper} makes its Register(2, ...)
// handle message 15/2; with another id, the same handler would sit in another table.
void initializeMessages() {
  // Each row has the main id of a message table, and a function that registers handlers in this table.
  initializeGameMsgTypeHandle({
      // Login
      {1, initialize_NMT_LS_Login},
      {2, initialize_NMT_GS_Login},

      // Hub
      {2, registerPlayerNumbers},

      // Battle
      {7, initialize_NMT_GS_BUFF},
      {8, initialize_NMT_GS_BATTLE},

      // Campaign
      {8, registerBattleEvents},
      {2, registerNobleHouses},
      {10, registerDreamlandRanks},
      {11, registerAdventures},
      {20, registerHeraldry},

      // People
      {2, registerPeople},
      {13, initialize_NMT_GS_CHAT},
      {3, initialize_NMT_GS_GM},
      {10, registerRanks},
      {16, initialize_NMT_GS_MAIL},

      // Heroes
      {5, initialize_NMT_GS_HERO},
      {22, initialize_NMT_GS_Acupoint},

      // Equipment
      {4, initialize_NMT_GS_EQUIP},
      {4, registerGemSlots},
      {4, registerForge},
      {9, initialize_NMT_GS_ITEM},
      {2, registerItems},

      // Skills
      {6, initialize_NMT_GS_SKILL},
      {2, registerCultivation},

      // Guild
      {21, initialize_NMT_GS_Sociaty},
      {21, registerGuildDungeon},
      {24, initialize_NMT_GS_BusinessSkill},
      {25, initialize_NMT_GS_Convoy},

      // Arena
      {10, registerArena},
      {2, registerSeason},

      // Shop
      {12, registerShop},
      {12, registerRecharge},

      // Events
      {2, registerTasks},
      {2, registerWealthGod},
      {2, registerOffers},
      {12, registerBoardEvents},
      {14, initialize_NMT_GS_REWARD},
      {23, initialize_NMT_GS_Lottery},
      {19, initialize_NMT_GS_WorldBoss},
      {15, initialize_NMT_GS_Oper},
      {17, initialize_NMT_GS_INVATE},
      {18, initialize_NMT_GS_RedPackage},
  });
}

}  // namespace Halvorn::GameNet
