#pragma once

#include <cstddef>

#include "Classes/Data/GrowthTables.h"
#include "Classes/GameLogic/Records.h"

// State and rules of the lead hero's reincarnation.
//
// The player fights twelve stages, one after the other. Their bosses drop pills that raise the level of the lead hero's
// *reincarnation spirit*. At a certain level of this spirit, the hero can be reborn, which increases his properties.
//
// After a rebirth, the player begins again with the first stage. After some of the rebirths, the stages are more
// difficult. The player can also begin again without a rebirth: this is a *reset*. In both cases, he gets a reward if
// he has won at least four stages.
namespace Halvorn::Reincarnation {

// The player's progress, as the server has sent it.
const GameNet::_SReincarnationInfo& progress();

// --- Stages ---

constexpr int kStages = 12;  // number of stages per difficulty

// Number of stages that the player must have won for a reset, and for the reward at a reset or a rebirth.
constexpr int kMinStagesForReset = 4;

// Returns the present difficulty of the stages, 0 to 2.
int difficulty();

// Returns the number of stages that the player has won since he began with the first one.
int wonStages();

// In these two functions, `number` is the number of a stage within the present difficulty, 1 to 12.

// Returns the id of a stage in the table, which has the stages of all difficulties.
int stageId(int number);
// Returns the table row of a stage, or null for an unknown stage.
const _ReincarnationGuanKaConfig* findStage(int number);

// Returns whether a battle of the reincarnation waits in the queue or is being fought. Until this battle has ended, it
// isn't known which stage is the next one.
bool isBattlePending();

// --- Rebirths ---

// Returns how often the hero has been reborn.
int rebirthCount();

// Returns the table row of the last rebirth, or null if the hero hasn't been reborn yet.
const _ReincarnationData* findLastRebirth();
// Returns the table row of the next rebirth, or null if no further one is possible.
const _ReincarnationData* findNextRebirth();

// Returns whether pills can still raise the level of the spirit. They can't raise it above the level that the next
// rebirth requires.
bool canSpiritRise();

// --- Drawn properties: the player pays ingots for random properties of the lead hero ---

// Returns the drawn property in a slot, 0 to 2, or null if the slot is empty.
const _RandomPropertyData* findDrawnProperty(size_t slot);

}  // namespace Halvorn::Reincarnation
