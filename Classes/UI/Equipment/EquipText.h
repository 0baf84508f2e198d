#pragma once

#include <string>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// What a piece of equipment gives and costs, in words and numbers that several screens show.
namespace Halvorn {

// Its main attribute: "伤害 12 - 18" of a sword. Empty for a kind without a text.
std::string mainAttribute(const Data::CEquip& piece);
// The stats that reforging changes, as far as it has any.
std::vector<std::string> statTexts(const Data::CEquip& piece);

// Who can wear it.
std::string raceLimit(const Data::CEquip& piece);

// The one extra attribute that a piece of level 40 can have: "护甲 +30". Says so when there is none.
std::string bestEnhancement(const Data::CEquip& piece);

// What the next step of enhancement takes, and adds to the first main value.
int64_t enhanceCost(const Data::CEquip& piece);  // silver
uint32_t enhanceStones(const Data::CEquip& piece);
uint32_t enhanceGrowth(const Data::CEquip& piece);

// Divine attributes: the text of a stage, 0 for none, and the experience that the piece has gathered in all or can
// still take.
std::string divineText(uint16_t artifact);
int32_t divineExperience(const Data::CEquip& piece);
int32_t divineExperienceLeft(const Data::CEquip& piece);

}  // namespace Halvorn
