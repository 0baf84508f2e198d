#pragma once

#include <optional>

#include "Classes/Data/StoryTables.h"

// Finds out which rewards the player can claim, for the markers on the hub's buttons and for the list of rewards in the
// welfare centre.
namespace Halvorn {

// --- Tasks of the main line, which reward the player's progress

// Whether the player has reached the target of a task, and whether he has claimed the reward.
struct TaskState {
  bool reached = false;
  bool claimed = false;
};

// Returns the state of a task. Returns nothing if the server doesn't report this kind of task or this target.
std::optional<TaskState> findTaskState(const SMainLineRewardBaseData& task);

// Chooses the tasks that the welfare centre offers: of each kind, the first task whose reward the player hasn't
// claimed. Returns the number of tasks whose reward he can claim now.
//
// Writes the ids of the offered tasks to the beginning of g_MainLineRewardID, those with a claimable reward first.
// Writes the number of offered tasks to `Data::g_events.cMainLineRewardLen`.
int updateMainLineRewardNum();

// Clearance tasks reward the player for his progress in the campaign. There is one for each chapter, and he claims
// their rewards in the order of the chapters. Returns the first task without a claimed reward, or null if there is
// none.
const SMainLineRewardBaseData* findNextClearanceTask();
// Returns whether the player can claim the reward for the task that findNextClearanceTask returns.
bool canClaimClearanceReward();

// --- Markers on the hub

// Returns whether the player can still sign in today, or can claim the reward for a daily task.
bool hasUnclaimedWelfare();
// Returns whether the player can claim one of the gifts for the first seven days on which he signs in. Returns false
// below level 5.
bool hasUnclaimedSevenDaysGift();
// Returns whether the player has enough vitality points for a chest that he hasn't opened today.
bool hasUnclaimedVitalityChest();
// Returns whether the button for gifts needs a marker. It needs one if the player can claim a daily reward for VIPs or
// for owners of a card, the reward for a chapter, or two rewards for signing in or for tasks of the main line.
bool shouldMarkGifts();

}  // namespace Halvorn
