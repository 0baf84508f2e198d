#include "peer/HeartMethods.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

#include "peer/Columns.h"
#include "peer/World.h"

namespace peer {

const Row& rowOf(const World& world, const HeartMethod& method) { return world.tables["EvilEquipBaseData"][method.id]; }

int experienceAtLevel(const Row& row, int level) {
  // The cell has a number for each level from 1, such as "0,100,300". The loop skips the numbers of lower levels, but
  // never the last number, which also stands for all higher levels.
  const std::string& numbers = row.text(HeartMethodColumn::Levels);
  size_t start = 0;
  for (int lowerLevel = 1; lowerLevel < level; ++lowerLevel) {
    const size_t comma = numbers.find(',', start);
    const bool isLastNumber = comma == std::string::npos;
    if (isLastNumber) break;
    start = comma + 1;
  }
  return std::atoi(numbers.c_str() + start);  // reads up to the next comma
}

int storedExperienceOf(const World& world, const HeartMethod& method) {
  const Row& row = rowOf(world, method);
  return row.number(HeartMethodColumn::StoredExperience) + experienceAtLevel(row, method.level) + method.experience;
}

uint64_t addHeartMethod(const World& world, Role& role, uint16_t id) {
  Cultivation& cultivation = role.state<Cultivation>();
  const uint64_t uid = role.newUid();
  cultivation.methods.push_back({.uid = uid, .id = id});
  convertSurplusMethods(world, cultivation);
  return find(cultivation.methods, uid) ? uid : 0;
}

bool convertSurplusMethods(const World& world, Cultivation& cultivation) {
  const bool hasSurplus = cultivation.methods.size() > kMaxHeartMethods;
  while (cultivation.methods.size() > kMaxHeartMethods) {
    const auto leastValuable = std::ranges::min_element(cultivation.methods, {}, [&](const HeartMethod& method) {
      const bool isPractised = method.hero != 0;
      return std::pair(isPractised, storedExperienceOf(world, method));  // false comes before true
    });
    cultivation.stored += storedExperienceOf(world, *leastValuable);
    cultivation.methods.erase(leastValuable);
  }
  return hasSurplus;
}

}  // namespace peer
