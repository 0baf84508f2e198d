#pragma once

#include <cstdint>
#include <string>

#include "Classes/Data/ForgeTables.h"
#include "Classes/GameLogic/GameObject.h"

// Prices and effects of the two ways to enhance a piece of equipment.
namespace Halvorn {

// --- Enhancement: raises the piece's main property, level by level ---

// Returns the usual price of the next enhancement level in silver. While the player has the EnhancementBonus, a bonus
// of his first days, he pays only a part of this price.
int64_t enhancementPrice(const Data::CEquip& piece);
// Returns the number of stones that the next enhancement level costs besides the silver. The EnhancementBonus doesn't
// change this number.
uint32_t enhancementStones(const Data::CEquip& piece);

// Returns the number of points that the next enhancement level adds to the main property. The damage of a weapon is a
// range, such as 12 to 18. For such a range, returns the gain of its lower end.
uint32_t enhancementGain(const Data::CEquip& piece);

// Returns whether the player owns a better piece for the hero who wears this one. If so, it would be a waste to enhance
// this one.
bool hasBetterPieceForWearer(const Data::CEquip& piece);

// --- Best enhancement: raises one further property, which the player chooses ---

// Lowest level of a piece (CEquip::GetLevelLimit) that can have a best enhancement.
constexpr int kLowestLevelForBestEnhancement = 40;
bool canHaveBestEnhancement(const Data::CEquip& piece);

// Number of grades of a best enhancement. The table has a fifth grade, but nobody can get it.
constexpr int kBestEnhancementGrades = 4;

// Returns the piece's best enhancement, or null if the piece has none. The result contains the property and all grades.
// The piece's own grade is CEquip::bestEnhanceGrade.
const SEquipBestQhBaseData* findBestEnhancement(const Data::CEquip& piece);

// Returns the effect and the price of a grade, which is 1 to 4.
const SEquipBestQhBaseData::Grade& effectAndPrice(const SEquipBestQhBaseData& enhancement, int grade);

// Returns a text about the piece's best enhancement, such as "极品：护甲 +30", or a text that it has none.
std::string bestEnhancementText(const Data::CEquip& piece);

// Returns the name of a property that a best enhancement can raise. Other screens use propertyText(), which has other
// names for some properties.
const char* bestEnhancementPropertyName(int32_t property);
// Returns the name for the button that chooses this property.
const char* bestEnhancementButtonTitle(int32_t property);

}  // namespace Halvorn
