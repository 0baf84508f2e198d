#pragma once

#include <cstdint>
#include <string>

#include "Classes/Data/ForgeTables.h"
#include "Classes/GameLogic/GameObject.h"

// Prices and effects of the two ways to enhance a piece of equipment.
namespace Halvorn {

// --- Enhancement: raises the piece's main property, level by level ---

// These functions return the full price of the next level. The player pays both silver and stones. While he has the
// EnhancementBonus, a bonus of his first days, he pays only a part of the silver.
int64_t enhancementPrice(const Data::CEquip& piece);
uint32_t enhancementStones(const Data::CEquip& piece);

// Returns how much the next level adds to the main property. If this is a range, returns it for the lowest value.
uint32_t enhancementGain(const Data::CEquip& piece);

// Returns whether the player owns a better piece for the hero who wears this one. Further enhancements of this one
// would be a waste then.
bool hasBetterPieceForWearer(const Data::CEquip& piece);

// --- Best enhancement: raises one further property, which the player chooses ---

// Returns whether the piece's level (CEquip::GetLevelLimit) is high enough for a best enhancement.
constexpr int kLowestLevelForBestEnhancement = 40;
bool canHaveBestEnhancement(const Data::CEquip& piece);

// Number of grades of a best enhancement. The table has a fifth grade, but nobody can get it.
constexpr int kBestEnhancementGrades = 4;

// Returns the table row with the property that the piece's best enhancement raises. Returns null if the piece has no
// best enhancement.
const SEquipBestQhBaseData* findBestEnhancement(const Data::CEquip& piece);

// Returns the effect and the price of a grade, which is 1 to 4.
const SEquipBestQhBaseData::Option& gradeOption(const SEquipBestQhBaseData& row, int grade);

// Returns a text about the piece's best enhancement, such as "极品：护甲 +30", or a text that it has none.
std::string bestEnhancementText(const Data::CEquip& piece);

// These functions return the names of a property that a best enhancement can raise. The first name stands before a
// value, the second one on a button. Other screens use propertyText(), which has other names for some properties.
const char* bestEnhancementPropertyName(int32_t property);
const char* bestEnhancementButtonTitle(int32_t property);

}  // namespace Halvorn
