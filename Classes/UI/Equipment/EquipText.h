#pragma once

#include <array>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// What a piece of equipment gives and costs, in words and numbers that several screens show.
namespace Halvorn {

struct SEquipBestQhBaseData;
struct SItemBaseData;

// Its main attribute: "伤害 12 - 18" of a sword. Empty for a kind without a text.
std::string mainAttribute(const Data::CEquip& piece);
// The stats that reforging changes, as far as it has any.
std::vector<std::string> statTexts(const Data::CEquip& piece);

// Both in a layout, each behind its picture: the main attribute's place comes first, then those of four stats.
void showAttributes(const Parts<engine::Sprite, 5>& icons, const Parts<engine::Label, 5>& texts,
                    const Data::CEquip& piece);

// None for a hole that is empty, or not open.
const SItemBaseData* gemIn(const Data::CEquip& piece, size_t hole);

// Who can wear it.
std::string raceLimit(const Data::CEquip& piece);

// The one extra attribute that a piece of level 40 can have: "极品：护甲 +30". Says so when there is none.
std::string bestEnhancement(const Data::CEquip& piece);
const SEquipBestQhBaseData* bestEnhancementRow(const Data::CEquip& piece);  // null when there is none
// The names that attributes have there, in short or before a value. Other screens use propertyText().
struct BestAttribute {
  int32_t property;
  uint32_t text;
  uint32_t shortText = text;
};
BestAttribute bestAttribute(int32_t property);

const char* suitBonusName(int32_t property);  // some bonuses of suits have names of their own

// What the next step of enhancement takes, and adds to the first main value.
int64_t enhanceCost(const Data::CEquip& piece);  // silver
uint32_t enhanceStones(const Data::CEquip& piece);
uint32_t enhanceGrowth(const Data::CEquip& piece);

// Divine attributes: the text of a stage, 0 for none; what two do together, and the enhancement that they ask for; what
// the piece's stage takes up to the next one, 0 at the top; and the experience that the piece has gathered in all or
// can still take.
std::string divineText(uint16_t artifact);
std::string divineEffect(const std::array<uint16_t, 2>& attributes);
int32_t divineStep(const Data::CEquip& piece);
int32_t divineExperience(const Data::CEquip& piece);
int32_t divineExperienceLeft(const Data::CEquip& piece);

}  // namespace Halvorn
