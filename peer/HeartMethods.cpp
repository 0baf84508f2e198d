#include "peer/HeartMethods.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

#include "peer/Columns.h"
#include "peer/World.h"

namespace peer {

const Row& rowOf(const World& world, const HeartMethod& method) { return world.tables["EvilEquipBaseData"][method.id]; }

int beginOf(const Row& row, int level) {
  std::string_view levels = row.text(HeartMethodColumn::Levels);
  for (int i = 1; i < level; ++i) {
    levels.remove_prefix(std::min(levels.find(',') + 1, levels.size()));
  }
  return std::atoi(std::string(levels.substr(0, levels.find(','))).c_str());
}

int worthOf(const World& world, const HeartMethod& method) {
  const Row& row = rowOf(world, method);
  return row.number(HeartMethodColumn::StoredExperience) + beginOf(row, method.level) + method.experience;
}

bool storeSurplus(const World& world, Cultivation& state) {
  const bool isTooMuch = state.methods.size() > kMostHeartMethods;
  while (state.methods.size() > kMostHeartMethods) {
    const auto least = std::ranges::min_element(state.methods, {}, [&](const HeartMethod& method) {
      return std::pair(method.hero != 0, worthOf(world, method));
    });
    state.stored += worthOf(world, *least);
    state.methods.erase(least);
  }
  return isTooMuch;
}

uint64_t addHeartMethod(const World& world, Role& role, uint16_t id) {
  Cultivation& state = role.state<Cultivation>();
  const uint64_t uid = role.newUid();
  state.methods.push_back({.uid = uid, .id = id});
  storeSurplus(world, state);
  return find(state.methods, uid) ? uid : 0;
}

}  // namespace peer
