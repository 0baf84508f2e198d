/*
 * Hands over one list of pairs, each with a main id and the function that registers handlers for
 * it. A main id may appear more than once, as 2 and 8 do, when several modules share it.
 */
#include "Classes/GameLogic/Net/Messages.h"

#include "Classes/NetWork/Areas.h"

namespace Halvorn::GameNet {

// Modules with the same main id divide its message ids: in main id 2, registerTasks takes 11 and
// registerWealthGod takes 73 and 78.
void initializeMessages() {
  initializeGameMsgTypeHandle({
      // Login
      {1, initialize_NMT_LS_Login},
      {2, initialize_NMT_GS_Login},
      // Hub
      {2, registerPlayerNumbers},
      // Battle
      {8, initialize_NMT_GS_BATTLE},
      // Campaign
      {8, registerBattleEvents},
      // People
      {2, registerPeople},
      {3, initialize_NMT_GS_GM},
      {10, registerRanks},
      {16, initialize_NMT_GS_MAIL},
      // Heroes
      {5, initialize_NMT_GS_HERO},
      {22, initialize_NMT_GS_Acupoint},
      // Equipment
      {4, initialize_NMT_GS_EQUIP},
      {9, initialize_NMT_GS_ITEM},
      {2, registerItems},
      // Skills
      // Guild
      // Arena
      // Shop
      // Events
      {2, registerTasks},
      {2, registerWealthGod},
  });
}

}  // namespace Halvorn::GameNet
