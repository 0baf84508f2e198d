/*
 * Puts the shared state back to its starting values by assigning an empty object to each global.
 * After that it ends the pending requests and clears the variables of the wait and of the
 * heartbeat.
 */
#include "Classes/GameLogic/ClientState.h"

#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/Story.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::Data {

void ReInitializeData() {
  // `{}` also resets members that are added to a struct later. A new state object, however, needs
  // a line of its own here.
  g_login = {};
  g_guide = {};
  g_hub = {};
  g_battle = {};
  g_campaign = {};
  g_people = {};
  g_heroes = {};
  g_equipment = {};
  g_skills = {};
  g_guild = {};
  g_arena = {};
  g_shop = {};
  g_events = {};
  g_OldStory = {};

  // First call endPendingRequests, because it changes g_Loading.
  endPendingRequests();
  g_Loading = WaitPhase::None;
  g_Allsec = 0;  // stopwatch of the wait

  g_bLoginServerHeartBeat = false;  // the player is no longer signed in
}

}  // namespace Halvorn::Data
