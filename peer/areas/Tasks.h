#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "peer/States.h"

namespace peer {

// A role's progress in daily tasks and vitality (DailyTasks.cpp), and in the tasks of the main line (MainTasks.cpp).
//
// Fields with "told" in their names contain the values that the client has. The server compares them with the present
// values, and sends only the changes.
struct Tasks {
  static constexpr const char* kName = "tasks";

  // Ids of the daily tasks whose rewards the player has claimed today.
  std::vector<int> claimed;
  // Mask of the vitality chests that the player has opened today. Bit n stands for the chest that requires 10 * (n + 1)
  // points.
  uint64_t chests = 0;
  // How often the player has done each DailyAction today, as last sent to the client.
  std::map<int, int> told;

  // The main-line tasks whose rewards are claimed, and those that the player has reached. Both arrays have a mask for
  // each kind of task, from kind 1 on. Reached tasks stay reached, even if the player later loses what they ask for.
  std::array<uint32_t, 9> lineClaimed{};
  std::array<uint32_t, 9> lineTold{};

  // Main-line tasks that ask for an open chapter: the last chapter whose reward is claimed, and the highest open
  // chapter, as last sent to the client.
  int clearanceClaimed = 0;
  int clearanceTold = 0;

  // Main-line tasks that ask for a rank in the arena: the player's best rank so far, as last sent to the client, and
  // the ranks whose rewards are claimed. The best rank is 0 if he has never had one.
  uint32_t bestRank = 0;
  std::vector<int> ranksClaimed;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Tasks, claimed, chests, told, lineClaimed, lineTold, clearanceClaimed,
                                              clearanceTold, bestRank, ranksClaimed)
};

}  // namespace peer
