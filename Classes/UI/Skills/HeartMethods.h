#pragma once

#include <cstdint>
#include <string>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct _HeartPracticeConfig;
}

// Rules for heart methods. A heart method is a technique that a hero practises for better battle properties. Each hero
// has seven slots for heart methods.
namespace Halvorn::HeartMethods {

constexpr uint32_t kHighestLevel = 10;

// --- The player's heart methods ---

// Don't store the pointers that these functions return. Store the unique ids of the methods instead, because the server
// often replaces the whole list of methods.

// Returns null if the player doesn't have the heart method.
const GameNet::_SoulMethod* find(uint64_t uid);
// Returns the heart method that a hero practises in a slot, or null. The slots count from 1.
const GameNet::_SoulMethod* findPractised(uint64_t heroUid, uint8_t slot);

// --- Texts and numbers ---

// Returns the heart method's row of the configuration, or null.
const _HeartPracticeConfig* findRow(const GameNet::_SoulMethod& method);

// Returns the bonus that the hero gets at a level, such as "生命 +180".
std::string formatBonus(const _HeartPracticeConfig& row, uint32_t level);
// Returns the part of the bonus that each level adds.
std::string formatBonusPerLevel(const _HeartPracticeConfig& row);

// Returns how much experience there is between the method's level and the next one, or 0 at the highest level.
int experienceForNextLevel(const GameNet::_SoulMethod& method);

// Returns the stored experience that the player gets for converting the method.
int experienceFromConversion(const GameNet::_SoulMethod& method);

}  // namespace Halvorn::HeartMethods
