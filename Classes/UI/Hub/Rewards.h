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
std::optional<TaskState> stateOf(const SMainLineRewardBaseData& task);

// Chooses the tasks that the player is offered: the first unclaimed one of each kind. Writes their ids to the beginning
// of g_MainLineRewardID, those with a claimable reward first, and their number to
// `Data::g_events.cMainLineRewardLen`. Returns the number of claimable rewards.
int updateMainLineRewardNum();

// Returns the clearance task of the next chapter, or null after the last one. Clearance tasks reward the player for one
// chapter after the other.
const SMainLineRewardBaseData* nextClearance();
// Returns whether the player can claim the reward for this task.
bool canClaimClearance();

// --- Markers on the hub

// These functions return whether a button needs a marker.

// The daily welfare: the player hasn't signed in today, or he can claim the reward for a daily task.
bool hasUnclaimedWelfare();
// The gifts for the first seven days on which the player signs in.
bool hasUnclaimedSevenDaysGift();
// The chests that open for the vitality points of a day.
bool hasUnclaimedVitalityChest();
// All other rewards, such as login rewards and the ingots of cards.
bool hasGifts();

}  // namespace Halvorn
