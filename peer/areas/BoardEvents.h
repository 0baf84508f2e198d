#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

// Board events: offers and contests that run for a limited time, on the announcement board. BoardEvents.cpp has their
// rules. The treasure hunt is a board event, too, but has a file of its own. This header declares what BoardEvents.cpp
// and TreasureHunt.cpp share.
namespace peer {

// A role's state in the board events.
struct BoardEventState {
  static constexpr const char* kName = "events";

  // Number of draws, purchases or exchanges that the player has made in each event, by event id.
  std::map<int, int> used;
  // Masks of the rewards that the player has claimed in each event, by event id. Bit n stands for reward n + 1.
  std::map<int, uint32_t> claimed;
  // Whether the player has bought the fund, which pays him ingots when he reaches certain levels.
  bool hasFund = false;

  // The treasure hunt: the player's score, and the mask of the rewards that he has claimed for it. Bit n stands for
  // reward n + 1.
  uint32_t score = 0;
  uint16_t scoreClaimed = 0;
  // Free draws in the treasure hunt that the player has left today.
  static constexpr int kFreeDrawsPerDay = 3;
  int freeDraws = kFreeDrawsPerDay;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BoardEventState, used, claimed, hasFund, score, scoreClaimed, freeDraws)
};

bool isEventRunning(const World& world, int eventId);

// Mails the player the rewards that he has earned in an event, but not claimed. Does nothing if `rewards` is empty.
void mailEventRewards(World& world, Role& role, int eventId, std::vector<Thing> rewards);

}  // namespace peer
