#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "peer/States.h"

namespace peer {

// A role's progress in daily tasks and vitality (DailyTasks.cpp), and in the tasks of the main line (MainTasks.cpp).
//
// Fields with "told" in their names contain what the client already has. Only changes are sent to it.
struct Tasks {
  static constexpr const char* kName = "tasks";

  // Ids of the daily tasks whose rewards the player has claimed today.
  std::vector<int> claimed;
  // Mask of the vitality chests that the player has opened today. Bit n stands for the chest that opens at 10 * (n + 1)
  // points.
  uint64_t chests = 0;
  // Number of times that the player has done each DailyAction today.
  std::map<int, int> told;

  // Masks of main-line tasks, by kind of task - 1. `lineClaimed` has the tasks whose rewards are claimed, and
  // `lineTold` those that the player has reached. They stay reached even if he later loses what they ask for.
  std::array<uint32_t, 9> lineClaimed{};
  std::array<uint32_t, 9> lineTold{};

  // Main-line tasks that ask for an open chapter: the last chapter whose reward is claimed, and the highest open
  // chapter.
  int clearanceClaimed = 0;
  int clearanceTold = 0;

  // Main-line tasks that ask for a rank in the arena: the player's best rank so far, as the client has it, and the
  // ranks whose rewards are claimed. The best rank is 0 if he has never had one.
  uint32_t bestRank = 0;
  std::vector<int> ranksClaimed;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Tasks, claimed, chests, told, lineClaimed, lineTold, clearanceClaimed,
                                              clearanceTold, bestRank, ranksClaimed)
};

}  // namespace peer
