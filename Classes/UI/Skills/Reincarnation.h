#pragma once

#include <cstddef>

#include "Classes/Data/GrowthTables.h"

// Where the player stands on the way of reincarnation.
namespace Halvorn::Reincarnation {

constexpr int kStages = 12;         // of each difficulty
constexpr int kLevel = 40;          // from which it is open
constexpr int kFewestForReset = 4;  // stages that are won, before the player may begin anew

int difficulty();                                       // 0 to 2, chosen by the rebirths so far
int cleared();                                          // stages, in the current difficulty
int stageId(int stage);                                 // of stage 1 to 12
const _ReincarnationGuanKaConfig* stageRow(int stage);  // none for an unknown one
const _RandomPropertyData* property(size_t slot);       // 0 to 2; none for an empty one
const _ReincarnationData* next();                       // what the next rebirth asks and gives; none after the last one
bool isFightUnderWay();                                 // until it has ended, nobody knows what the next stage is
bool canSpiritRise();                                   // as far as that asks; then it waits for it

}  // namespace Halvorn::Reincarnation
