#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

// Board events: offers and contests that run for a limited time, on the announcement board. BoardEvents.cpp describes
// them. One of them, the treasure hunt, has a file of its own, which needs these declarations.
namespace peer {

// A role's state in the board events.
struct BoardEventState {
  static constexpr const char* kName = "events";
  static constexpr int kFreeDrawsPerDay = 3;  // in the treasure hunt

  // The number of draws, purchases or exchanges that the player has made, by event id.
  std::map<int, int> used;
  // Masks of the rewards that the player has claimed, by event id: bit n for reward n + 1.
  std::map<int, uint32_t> claimed;
  // Whether the player has bought the fund, which gives him ingots for certain levels.
  bool hasFund = false;

  // The treasure hunt: the player's score, the mask of the rewards that he has claimed for it (bit n for reward n + 1),
  // and the remaining free draws of the day.
  uint32_t score = 0;
  uint16_t scoreClaimed = 0;
  int freeDraws = kFreeDrawsPerDay;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BoardEventState, used, claimed, hasFund, score, scoreClaimed, freeDraws)
};

bool isEventRunning(const World& world, int eventId);

// Sends the player a mail with rewards that he has earned in an event, but not claimed. Does nothing without rewards.
void mailEventRewards(World& world, Role& role, int eventId, std::vector<Thing> rewards);

}  // namespace peer
