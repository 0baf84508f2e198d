#pragma once

#include <cstdint>

#include "peer/Battles.h"
#include "peer/Session.h"

// Battles whose playback the player doesn't see: sweeps, quick battles, and the idle battles while he is away. He only
// gets their rewards, and usually a report.
namespace peer {

// The results of several unwatched battles in the same chapter.
struct UnwatchedResults {
  ChapterRecord statistics;
  MissionRewards rewards;
};

// Lets the player's lineup fight a number of idle battles in a chapter, and gives him the rewards. `hasReport` says
// whether the caller calls sendBattleReport() afterwards. Without a report, the chests that the player finds stay
// closed.
UnwatchedResults fightUnwatched(Session& session, int chapter, int64_t battleCount, bool hasReport);

// Sends the report on unwatched battles in a chapter. `seconds` is their duration.
void sendBattleReport(Session& session, int chapter, const UnwatchedResults& results, int64_t seconds);

// Returns the seconds that an idle battle in a chapter usually takes, including the pause after it. In contrast to
// battleInterval(), this number doesn't depend on the option --interval.
int64_t secondsPerBattle(const World& world, int chapter);

}  // namespace peer
