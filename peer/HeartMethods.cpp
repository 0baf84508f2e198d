#include "peer/HeartMethods.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>

#include "peer/Columns.h"
#include "peer/World.h"

namespace peer {

const Row& rowOf(const World& world, const HeartMethod& method) { return world.tables["EvilEquipBaseData"][method.id]; }

int experienceAtLevel(const Row& row, int level) {
  // The cell has a number for each level, such as "0,100,300". Levels above the last one have the last number.
  std::string_view levels = row.text(HeartMethodColumn::Levels);
  for (int i = 1; i < level; ++i) {
    const size_t comma = levels.find(',');
    const bool isLastLevel = comma == levels.npos;
    if (isLastLevel) break;
    levels.remove_prefix(comma + 1);
  }
  const std::string experience(levels.substr(0, levels.find(',')));
  return std::atoi(experience.c_str());
}

int storedExperienceOf(const World& world, const HeartMethod& method) {
  const Row& row = rowOf(world, method);
  return row.number(HeartMethodColumn::StoredExperience) + experienceAtLevel(row, method.level) + method.experience;
}

uint64_t addHeartMethod(const World& world, Role& role, uint16_t id) {
  Cultivation& state = role.state<Cultivation>();
  const uint64_t uid = role.newUid();
  state.methods.push_back({.uid = uid, .id = id});
  convertSurplusMethods(world, state);
  return find(state.methods, uid) ? uid : 0;
}

bool convertSurplusMethods(const World& world, Cultivation& state) {
  const bool hasSurplus = state.methods.size() > kMaxHeartMethods;
  while (state.methods.size() > kMaxHeartMethods) {
    const auto leastValuable = std::ranges::min_element(state.methods, {}, [&](const HeartMethod& method) {
      const bool isPractised = method.hero != 0;
      return std::pair(isPractised, storedExperienceOf(world, method));  // false comes before true
    });
    state.stored += storedExperienceOf(world, *leastValuable);
    state.methods.erase(leastValuable);
  }
  return hasSurplus;
}

}  // namespace peer
