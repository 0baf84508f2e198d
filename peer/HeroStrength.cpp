#include "peer/HeroStrength.h"

#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Properties.h"

namespace peer {

// --- One hero ---

Properties totalProperties(const World& world, const Role& role, const Hero& hero) {
  const Row& row = world.tables["HeroBaseData"][hero.id];
  const int level = role.levelOf(hero);

  // Each step uses the results of the steps before it, so their order matters.
  Properties properties = heroProperties(row, level);
  callAreas(&Area::addProperties, world, role, hero, properties);
  addAttributeEffects(properties, row);
  addBonuses(properties);
  callAreas(&Area::multiplyProperties, world, role, hero, properties);
  addShares(properties, level);

  // Bonuses can raise the lowest attack above the highest one.
  properties[Properties::LowAttack] = std::min(properties[Properties::LowAttack], properties[Properties::HighAttack]);
  return properties;
}

// Clients compute the combat power, too. In a duel, the player with the greater combat power has the first slots, and
// clients find out by their own results who that is. So this function must return exactly the same numbers as clients.
// Even the order of the additions matters, because each sum is rounded.
int combatPower(const Properties& properties) {
  constexpr double kLifeWeight = 0.1;
  constexpr double kEnergyWeight = 0.1;
  // The properties to add, in the order in which clients add them.
  constexpr int kBeforeLife[] = {Properties::Strength, Properties::Agility,          Properties::Intelligence,
                                 Properties::Stamina,  Properties::NominalLowAttack, Properties::NominalHighAttack,
                                 Properties::Defence,  Properties::NominalHitting,   Properties::Critical,
                                 Properties::Dodging};
  constexpr int kAfterEnergy[] = {Properties::Block, Properties::Resistance, Properties::Toughness};

  double sum = 0;
  for (const int property : kBeforeLife) {
    sum += properties[property];
  }
  sum += kLifeWeight * properties[Properties::Life];
  sum += kEnergyWeight * properties[Properties::Energy];
  for (const int property : kAfterEnergy) {
    sum += properties[property];
  }
  return static_cast<int>(sum);
}

uint16_t potentialOf(const World& world, const Role& role, const Hero& hero) {
  const int pointsPerLevel = world.tables["HeroBaseData"][hero.id].number(HeroColumn::PotentialPerLevel);
  const int pointsFromLevels = pointsPerLevel * (role.levelOf(hero) - 1);
  return static_cast<uint16_t>(std::clamp(hero.potential + pointsFromLevels, 0, UINT16_MAX));
}

uint8_t spiritLimitOf(const World& world, const Hero& hero) {
  int limit = world.tables["HeroBaseData"][hero.id].number(HeroColumn::SpiritLimit);
  if (hero.evolutions > 0) {
    // The table has a group of columns for each evolution. Those of the last evolution follow after all earlier ones.
    const size_t earlierEvolutions = hero.evolutions - 1u;
    const size_t column = HeroEvolutionColumn::SpiritLimit + HeroEvolutionColumn::StepWidth * earlierEvolutions;
    limit = std::max(limit, world.tables["HeroEvolution"][hero.id].number(column));
  }
  return static_cast<uint8_t>(limit);
}

// --- The lineup ---

std::vector<const Hero*> lineupHeroes(const Role& role) {
  std::vector<const Hero*> heroes;
  for (const Hero& hero : role.heroes) {
    if (hero.position != Hero::kOutsideLineup) heroes.push_back(&hero);
  }
  std::ranges::sort(heroes, {}, &Hero::position);
  return heroes;
}

int openLineupSlots(const World& world, int level) {
  constexpr size_t kRequiredLevelColumn = 2;  // player level that opens the slot
  const auto isOpen = [level](const Row& slot) { return slot.number(kRequiredLevelColumn) <= level; };
  return static_cast<int>(std::ranges::count_if(world.tables["BattlePos"], isOpen));
}

int combatPower(const World& world, const Role& role) {
  int sum = 0;
  for (const Hero* hero : lineupHeroes(role)) {
    sum += combatPower(totalProperties(world, role, *hero));
  }
  return sum;
}

int leadHeroCombatPower(const World& world, const Role& role) {
  const std::vector<const Hero*> heroes = lineupHeroes(role);
  return heroes.empty() ? 0 : combatPower(totalProperties(world, role, *heroes.front()));
}

}  // namespace peer
