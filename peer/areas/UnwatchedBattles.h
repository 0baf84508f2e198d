#pragma once

#include <cstdint>

#include "peer/Battles.h"
#include "peer/Session.h"

// Battles whose playback the player doesn't see: sweeps, quick battles, and the idle battles while he is away. He only
// gets their rewards, and usually a report.
namespace peer {

// The results of such battles, all in the same chapter.
struct UnwatchedBattles {
  ChapterRecord statistics;
  MissionRewards rewards;
};

// Lets the player's lineup fight idle battles in a chapter, and gives him the rewards. If no report follows, found
// chests stay closed, because only the report tells the client which keys were used up.
UnwatchedBattles fightUnwatched(Session& session, int chapter, int64_t battles, bool hasReport);

// Sends the report about battles, which took this number of seconds.
void sendBattleReport(Session& session, int chapter, const UnwatchedBattles& battles, int64_t seconds);

// Returns the seconds that an idle battle takes while the player is there. Unlike battleInterval(), ignores the option
// that makes battles faster for tests.
int64_t secondsPerBattle(const World& world, int chapter);

}  // namespace peer
