#include "peer/Properties.h"

#include <algorithm>
#include <cmath>

#include "peer/Columns.h"

namespace peer {
namespace {

// Defence or resistance that halves the damage, and blocking that halves the damage of a blocked attack.
constexpr float kHalvingDefence = 100;
constexpr float kHalvingBlock = 400;

// Number of points, for each level of the hero, that stand for a chance of 100 percent. Points of Critical add to the
// chance of critical hits, and the opponent's points of Toughness reduce it.
constexpr int kPointsPerLevelForFullChance = 50;

// Subtracted from the chance of critical hits, so that the points that every hero has from the beginning only give him
// a small chance.
constexpr float kIgnoredChance = 0.3f;

// Returns the part of the damage that a property prevents. It approaches 1, but never reaches it.
float preventedShare(float value, float halvingValue) {
  value = std::max(value, 0.0f);
  return value / (halvingValue + value);
}

// Converts points of Critical or Toughness to a chance. At a higher level, the same points stand for a lower chance.
float chanceFromPoints(float points, int level) {
  return points / static_cast<float>(kPointsPerLevelForFullChance * level);
}

}  // namespace

Properties heroProperties(const Row& hero, int level) {
  constexpr size_t kPropertiesInTable = 16;
  Properties properties{};
  for (size_t i = 0; i < kPropertiesInTable; ++i) {
    const double start = hero.decimal(HeroColumn::Properties + HeroColumn::PropertyWidth * i);
    const double growth = hero.decimal(HeroColumn::PropertyGrowths + HeroColumn::PropertyWidth * i);
    const double hundredths = start + growth * (level - 1);
    properties[i] = static_cast<float>(hundredths / 100);
  }
  return properties;
}

void addAttributeEffects(Properties& properties, const Row& hero) {
  // Clients show attributes as whole numbers, so fractions of a point have no effect.
  const float strength = std::trunc(properties[Properties::Strength]);
  const float agility = std::trunc(properties[Properties::Agility]);
  const float intelligence = std::trunc(properties[Properties::Intelligence]);
  const float stamina = std::trunc(properties[Properties::Stamina]);

  // The attribute that increases the attack depends on the character class: strength for class 1, agility for class 2,
  // and intelligence for class 3.
  const std::array attackAttributes{strength, agility, intelligence};
  const int characterClass = std::clamp(hero.number(HeroColumn::Race), 1, 3);
  const float attackAttribute = attackAttributes[static_cast<size_t>(characterClass - 1)];

  properties[Properties::Block] += strength;
  properties[Properties::Hitting] += std::trunc(6 * strength / 10);
  properties[Properties::Critical] += agility;
  properties[Properties::Dodging] += std::trunc(agility / 5);
  properties[Properties::Resistance] += intelligence;
  properties[Properties::Life] += 10 * stamina;
  properties[Properties::Toughness] += stamina;
  properties[Properties::LowAttack] += std::trunc(attackAttribute / 2);
  properties[Properties::HighAttack] += attackAttribute;
}

void addBonuses(Properties& properties) {
  // The increased properties, in the order of their bonuses.
  constexpr Properties::Index kIncreased[] = {Properties::Life,       Properties::Energy,    Properties::Defence,
                                              Properties::Resistance, Properties::Hitting,   Properties::Dodging,
                                              Properties::Critical,   Properties::Toughness, Properties::Block};
  size_t bonus = Properties::FirstBonus;
  for (const Properties::Index increased : kIncreased) {
    properties[increased] *= 1 + properties[bonus];
    ++bonus;
  }
}

void addShares(Properties& properties, int level) {
  properties[Properties::DefenceShare] += defenceShare(properties[Properties::Defence]);
  properties[Properties::BlockShare] += blockShare(properties[Properties::Block]);
  properties[Properties::ResistanceShare] += defenceShare(properties[Properties::Resistance]);
  properties[Properties::CriticalChance] += baseCriticalChance(properties[Properties::Critical], level);
}

float defenceShare(float defence) { return preventedShare(defence, kHalvingDefence); }
float blockShare(float block) { return preventedShare(block, kHalvingBlock); }

float baseCriticalChance(float critical, int level) {
  return std::max(chanceFromPoints(critical, level) - kIgnoredChance, 0.0f);
}

float criticalChanceReduction(float toughness, int level) { return chanceFromPoints(toughness, level); }

}  // namespace peer
