#pragma once

#include <optional>

#include "Classes/Data/StoryTables.h"

// What the player could claim, counted for the hub's markers and the welfare centre.
namespace Halvorn {

// How the player stands in a main-line task. None for a kind of task, or a target, that nobody counts.
struct TaskState {
  bool reached = false, claimed = false;
};
std::optional<TaskState> stateOf(const SMainLineRewardBaseData& task);

// Picks the main-line tasks that the player is offered, the next of each kind, into the first
// `Data::g_events.cMainLineRewardLen` places of g_MainLineRewardID: those whose reward can be claimed first. Tells how
// many these are.
int updateMainLineRewardNum();

// The next gift for a chapter; null behind the last one. It can be claimed once the chapter is done.
const SMainLineRewardBaseData* nextClearance();
bool canClaimClearance();

// Whether the day's tasks or the calendar have something for the player.
bool hasWelfare();

// Whether the gift button should say that something can be claimed.
bool hasGifts();

}  // namespace Halvorn
