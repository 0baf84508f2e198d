#include "Classes/UI/Equipment/EquipEnhancement.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn {

// --- Enhancement ---

// The price rises with the number of earlier enhancements, and with the piece's level and quality. The server computes
// the same price, so the divisions must round as they do there.
int64_t enhancementPrice(const Data::CEquip& piece) {
  constexpr int64_t kBasePrice = 6000;
  // Price factors in fiftieths, indexed by the kind of the piece. Weapons cost most.
  constexpr std::array<int64_t, 11> kKindFactors = {0, 4, 2, 1, 1, 1, 2, 2, 1, 2, 2};
  const uint8_t kind = piece.GetEquipType();
  const int64_t kindFactor = kind < kKindFactors.size() ? kKindFactors[kind] : 0;

  // The price grows with each enhancement, and more quickly after every fifth one.
  const int64_t enhancements = piece.enhanceLevel;
  const int64_t growth = (enhancements / 5 + 1) * enhancements;
  const int64_t pieceLevel = piece.GetLevelLimit();
  const int64_t growingPrice = pieceLevel == 0 ? 2000 * growth : 400 * pieceLevel * (growth + 1);
  return (kBasePrice + growingPrice) * kindFactor * piece.GetItemQuality() / 50;
}

// Each enhancement costs one stone, and ten more for each full 2000 silver of its price.
uint32_t enhancementStones(const Data::CEquip& piece) {
  const int64_t fullSteps = enhancementPrice(piece) / 2000;
  return static_cast<uint32_t>(1 + 10 * fullSteps);
}

uint32_t enhancementGain(const Data::CEquip& piece) {
  constexpr size_t kMainProperty = 0;  // for a weapon, the lowest damage
  return piece.GetEnhanceGrowth(kMainProperty);
}

bool hasBetterPieceForWearer(const Data::CEquip& piece) {
  const Data::CHero* wearer = piece.GetOwner();
  return wearer && Data::findRecommendedPiece(*wearer, piece.GetEquipType());
}

// --- Best enhancement ---

bool canHaveBestEnhancement(const Data::CEquip& piece) {
  return piece.GetLevelLimit() >= kLowestLevelForBestEnhancement;
}

const SEquipBestQhBaseData* findBestEnhancement(const Data::CEquip& piece) {
  const bool hasGrade = piece.bestEnhanceGrade >= 1 && piece.bestEnhanceGrade <= kBestEnhancementGrades;
  if (!hasGrade) return nullptr;

  const auto* enhancementsByProperty = tables().equipBestQhBaseData.GetEquipBestQhBase(piece.GetEquipType());
  if (!enhancementsByProperty) return nullptr;
  const auto found = enhancementsByProperty->find(piece.bestEnhanceType);
  return found != enhancementsByProperty->end() ? found->second : nullptr;
}

const SEquipBestQhBaseData::Grade& effectAndPrice(const SEquipBestQhBaseData& enhancement, int grade) {
  return enhancement.grades[static_cast<size_t>(grade - 1)];
}

std::string bestEnhancementText(const Data::CEquip& piece) {
  constexpr uint32_t kPropertyAndValue = 1244, kNoBestEnhancement = 1245;
  const SEquipBestQhBaseData* enhancement = findBestEnhancement(piece);
  if (!enhancement) return GameString(kNoBestEnhancement);
  const int32_t value = effectAndPrice(*enhancement, piece.bestEnhanceGrade).value;
  return gameText(kPropertyAndValue, bestEnhancementPropertyName(enhancement->property), value);
}

namespace {

using enum Data::EHeroProperty;

constexpr uint32_t kAttack = 5;    // "攻击"
constexpr uint32_t kNoTitle = 32;  // the string table lacks this text

// Text ids of a property's names.
struct PropertyNames {
  int32_t property;  // number as in Data::EHeroProperty
  uint32_t name;
  uint32_t buttonTitle = name;  // only two properties have another title
};
constexpr PropertyNames kPropertyNames[] = {{PROPERTY_STRENGTH, 636},
                                            {PROPERTY_AGILITY, 637},
                                            {PROPERTY_INTELLIGENCE, 638},
                                            {PROPERTY_STAMINA, 639},
                                            {PROPERTY_LIFE, 639},
                                            {PROPERTY_ENERGY, 638},
                                            {PROPERTY_DEFENCE, 644},
                                            {PROPERTY_BLOCK, 645},
                                            {PROPERTY_RESISTANCE, 646},
                                            {PROPERTY_CRITICAL, 727},
                                            {PROPERTY_HITTING, 648},
                                            {PROPERTY_DODGING, 649},
                                            {PROPERTY_TOUGHNESS, 650},
                                            {24, 728, kAttack},   // "法抗加成" (more resistance)
                                            {26, 730, kNoTitle},  // "闪避加成" (more dodging)
                                            {PROPERTY_CRITICAL_DAMAGE, 1156},
                                            {39, 646}};  // "法抗" (resistance)

// Returns the names of a property. An unknown property has empty names, because the text id 0 stands for "".
PropertyNames namesOf(int32_t property) {
  const auto* found = std::ranges::find(kPropertyNames, property, &PropertyNames::property);
  return found != std::end(kPropertyNames) ? *found : PropertyNames{property, 0};
}

}  // namespace

const char* bestEnhancementPropertyName(int32_t property) { return GameString(namesOf(property).name); }
const char* bestEnhancementButtonTitle(int32_t property) { return GameString(namesOf(property).buttonTitle); }

}  // namespace Halvorn
