#pragma once

#include <cstddef>

#include "Classes/Data/GrowthTables.h"

// State and rules of the lead hero's reincarnation.
//
// The player fights twelve stages, one after the other. Their rewards include pills that raise the level of the lead
// hero's *primordial spirit*. At a certain level of the spirit, the hero can be reborn, which increases his properties.
// Then the stages begin again, and after some of the rebirths, they are more difficult.
namespace Halvorn::Reincarnation {

constexpr int kRequiredLevel = 40;  // of the player, for a rebirth

// --- Stages ---

constexpr int kStages = 12;  // of each difficulty

// Number of won stages from which the player can begin again with the first stage, and gets a reward for this.
constexpr int kMinStagesForReset = 4;

// Returns the present difficulty of the stages, 0 to 2. It depends on the number of rebirths.
int difficulty();

// Returns the number of stages that the player has won in the present difficulty.
int wonStages();

// In these functions, `number` is that of a stage within the present difficulty, 1 to 12.
int stageId(int number);
const _ReincarnationGuanKaConfig* findStage(int number);  // returns null for an unknown stage

// Returns whether the player has chosen a battle of the reincarnation that hasn't ended yet. Until its end, it isn't
// known which stage is the next one.
bool isBattlePending();

// --- Rebirths ---

// Returns the requirements and the bonuses of the next rebirth, or null after the last one.
const _ReincarnationData* findNextRebirth();

// Returns whether the spirit can still rise. It stops at the level that the next rebirth requires.
bool canSpiritRise();

// --- Properties that the player draws for his lead hero ---

// Returns the property in a slot, 0 to 2, or null if the slot is empty.
const _RandomPropertyData* property(size_t slot);

}  // namespace Halvorn::Reincarnation
