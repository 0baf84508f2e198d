#pragma once

#include <optional>

#include "Classes/Data/StoryTables.h"

// Finds out which rewards the player can claim, for the markers on the hub's buttons and for the list of rewards in the
// welfare centre.
namespace Halvorn {

// --- Tasks of the main line: rewards for the player's progress

// State of a task of the main line.
struct TaskState {
  bool reached = false;
  bool claimed = false;
};

// Returns the state of a task. Returns nothing if the server doesn't report this kind of task or this target.
std::optional<TaskState> findTaskState(const SMainLineRewardBaseData& task);

// Chooses the tasks that the player is offered: the first unclaimed one of each kind. Returns how many of them have a
// claimable reward.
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

// These functions return whether a button needs a marker.

// The daily welfare: the player hasn't signed in today, or he can claim the reward for a daily task.
bool hasUnclaimedWelfare();
// The gifts for the first seven days on which the player signs in.
bool hasUnclaimedSevenDaysGift();
// The chests that open for the vitality points of a day.
bool hasUnclaimedVitalityChest();
// All other rewards: for signing in, for tasks of the main line and for chapters, and the daily rewards for VIPs and
// for owners of a card. A single reward for signing in or for a task of the main line isn't enough for the marker.
bool shouldMarkGifts();

}  // namespace Halvorn
