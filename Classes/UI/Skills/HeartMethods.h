#pragma once

#include <cstdint>
#include <string>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct _HeartPracticeConfig;
}

// Rules for heart methods. A heart method is a technique that a hero practises for better properties. Each hero has
// seven slots for heart methods, which are counted from 1.
//
// The player can *convert* a heart method that no hero practises: he gives it up for *stored experience*. With this
// experience, he raises the levels of other heart methods.
namespace Halvorn::HeartMethods {

constexpr uint32_t kHighestLevel = 10;

// --- The player's heart methods ---

// Don't store the pointers that these two functions return, because each new list from the server makes them invalid.
// Store the unique ids of the methods instead.

// Returns null if the player doesn't have the heart method.
const GameNet::_SoulMethod* find(uint64_t uid);
// Returns the heart method that a hero practises in a slot, or null.
const GameNet::_SoulMethod* findPractised(uint64_t heroUid, uint8_t slot);

// --- Bonuses ---

// Returns the heart method's row of the configuration table, or null if the table lacks it.
const _HeartPracticeConfig* findRow(const GameNet::_SoulMethod& method);

// Returns the bonus that the hero gets from a method of this level, such as "生命 +180".
std::string formatBonus(const _HeartPracticeConfig& row, uint32_t level);
// Returns the increase of this bonus with each level, such as "生命 +40".
std::string formatBonusPerLevel(const _HeartPracticeConfig& row);

// --- Experience ---

// Returns the total experience that it takes to raise the method from its level to the next one. Returns 0 if there is
// no next level.
int experienceForNextLevel(const GameNet::_SoulMethod& method);

// Returns the stored experience that the player gets if he converts the method.
int experienceFromConversion(const GameNet::_SoulMethod& method);

}  // namespace Halvorn::HeartMethods
