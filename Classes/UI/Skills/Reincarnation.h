#pragma once

#include <cstddef>

#include "Classes/Data/GrowthTables.h"

// State and rules of the lead hero's reincarnation.
//
// The player fights twelve stages, one after the other. They bring pills that raise the level of the lead hero's
// *primordial spirit*. At a certain level of the spirit, the hero can be reborn, which increases his properties.
//
// After a rebirth, the player begins again with the first stage. After some of the rebirths, the stages are more
// difficult. The player can also begin again without a rebirth: this is a *reset*. In both cases, he gets a reward for
// the stages that he has won, if there are enough.
namespace Halvorn::Reincarnation {

// --- Stages ---

constexpr int kStages = 12;  // number of stages per difficulty

// Lowest number of won stages with which the player can reset the stages, and for which he gets a reward.
constexpr int kMinStagesForReset = 4;

// Returns the present difficulty of the stages, 0 to 2.
int difficulty();

// Returns the number of stages that the player has won since he began with the first one.
int wonStages();

// In these functions, `number` is that of a stage within the present difficulty, 1 to 12.

// Returns the id of a stage in the table, which has the stages of all difficulties.
int stageId(int number);
// Returns the table row of a stage, or null for an unknown stage.
const _ReincarnationGuanKaConfig* findStage(int number);

// Returns whether a battle for the reincarnation waits or is fought. Until it has ended, the next stage isn't known.
bool isBattlePending();

// --- Rebirths ---

// Returns the bonuses of the last rebirth, or null if the hero hasn't been reborn yet.
const _ReincarnationData* findLastRebirth();
// Returns the requirements and the bonuses of the next rebirth, or null if there is no further one.
const _ReincarnationData* findNextRebirth();

// Returns whether pills can still raise the level of the spirit. It stops at the level that the next rebirth requires.
bool canSpiritRise();

// --- Properties that the player draws for his lead hero ---

// Returns the property in a slot, 0 to 2, or null if the slot is empty.
const _RandomPropertyData* findDrawnProperty(size_t slot);

}  // namespace Halvorn::Reincarnation
