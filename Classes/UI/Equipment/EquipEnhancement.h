#pragma once

#include <cstdint>
#include <string>

#include "Classes/Data/ForgeTables.h"
#include "Classes/GameLogic/GameObject.h"

// Prices and effects of the two ways to enhance a piece of equipment.
namespace Halvorn {

// --- Enhancement: raises the piece's main properties, level by level ---

// These functions return the price of the next level: the first one in silver, the second one in stones. On one of the
// player's first days, he pays only a part of the silver (see EnhancementBonus).
int64_t enhanceCost(const Data::CEquip& piece);
uint32_t enhanceStones(const Data::CEquip& piece);

// Returns how much the next level adds to the first main property.
uint32_t enhanceGrowth(const Data::CEquip& piece);

// --- Best enhancement: raises one further property, which the player chooses ---

// Lowest CEquip::GetLevelLimit() of pieces that can have a best enhancement.
constexpr int kLowestLevelForBestEnhancement = 40;

// Grades of a best enhancement. The table has a fifth one, which nobody can get.
constexpr int kBestEnhancementGrades = 4;

// Returns the table row with the property that the piece's best enhancement raises. Returns null if the piece has no
// best enhancement.
const SEquipBestQhBaseData* findBestEnhancement(const Data::CEquip& piece);

// Returns the effect and the price of a grade from 1 to 4.
const SEquipBestQhBaseData::Option& gradeOption(const SEquipBestQhBaseData& row, int grade);

// Returns the piece's best enhancement, such as "极品：护甲 +30". If it has none, the text says this.
std::string bestEnhancementText(const Data::CEquip& piece);

// These functions return the name of a property that a best enhancement can raise: the name before a value, and the
// name on a button. Other screens use propertyText(), which has other names for some properties.
const char* bestEnhancementPropertyName(int32_t property);
const char* bestEnhancementButtonTitle(int32_t property);

}  // namespace Halvorn
