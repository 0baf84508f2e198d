#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "peer/States.h"

namespace peer {

// A role's progress in daily tasks and vitality (DailyTasks.cpp), and in the tasks of the main line (MainTasks.cpp).
struct Tasks {
  static constexpr const char* kName = "tasks";

  // Daily tasks whose rewards the player has claimed today.
  std::vector<int> claimed;
  // Vitality chests that the player has opened today: bit n for the chest that opens at 10 * (n + 1) points.
  uint64_t chests = 0;
  // The number of times that the player has done each DailyAction today, as it was last sent to the client.
  std::map<int, int> told;

  // Main tasks of the kinds that have bit masks, by kind - 1. The first masks contain the tasks whose rewards are
  // claimed. The second ones contain the reached tasks that the client has received. These tasks stay reached.
  std::array<uint32_t, 9> lineClaimed{};
  std::array<uint32_t, 9> lineTold{};

  // Main tasks that ask for an open chapter: the last chapter whose reward is claimed, and the highest open chapter, as
  // it was last sent to the client.
  int clearanceClaimed = 0;
  int clearanceTold = 0;

  // Main tasks that ask for a rank in the arena: the best rank so far, as it was last sent to the client, and the ranks
  // whose rewards are claimed. The best rank is 0 if the player has never had one.
  uint32_t bestRank = 0;
  std::vector<int> ranksClaimed;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Tasks, claimed, chests, told, lineClaimed, lineTold, clearanceClaimed,
                                              clearanceTold, bestRank, ranksClaimed)
};

}  // namespace peer
