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

  // Today's rewards, and the number of times that the player has done each DailyAction, as the client knows it.
  std::vector<int> claimed;  // daily tasks
  uint64_t chests = 0;       // opened vitality chests: bit n for the chest that opens at 10 * (n + 1) points
  std::map<int, int> told;

  // Main tasks for which the client has a bit mask: those whose rewards are claimed, and those that the client knows to
  // be reached. The index is the kind of task - 1.
  std::array<uint32_t, 9> lineClaimed{};
  std::array<uint32_t, 9> lineTold{};

  // Main tasks that ask for a chapter: the last one whose reward is claimed, and the last one that the client knows to
  // be reached.
  int clearanceClaimed = 0;
  int clearanceTold = 0;

  // Main tasks that ask for a rank in the arena: the best rank so far, as the client knows it, and the ranks whose
  // rewards are claimed.
  uint32_t bestRank = 0;
  std::vector<int> ranksClaimed;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Tasks, claimed, chests, told, lineClaimed, lineTold, clearanceClaimed,
                                              clearanceTold, bestRank, ranksClaimed)
};

}  // namespace peer
