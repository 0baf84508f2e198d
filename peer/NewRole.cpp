#include "peer/NewRole.h"

#include <cctype>

#include "peer/Area.h"

namespace peer {

bool isFitForName(std::string_view name, size_t longest) {
  constexpr size_t kShortestName = 4;
  if (name.size() < kShortestName || name.size() > longest) return false;
  for (size_t i = 0; i < name.size(); ++i) {
    const auto byte = static_cast<uint8_t>(name[i]);
    if (byte < 0x80) {
      if (!std::isgraph(byte)) return false;
      continue;
    }
    // More than one byte: whole characters only.
    if (byte < 0xC2 || byte > 0xF4) return false;
    for (int more = byte < 0xE0 ? 1 : byte < 0xF0 ? 2 : 3; more > 0; --more) {
      if (++i == name.size() || (name[i] & 0xC0) != 0x80) return false;
    }
  }
  return true;
}

Role& makeRole(World& world, const std::string& account, const Character& character) {
  Role& role = world.roles.create(account, character.name);
  role.sex = character.sex;
  role.race = character.race;
  addHero(world, role, character.race).position = 0;
  for (const uint16_t id : partners(world))
    addHero(world, role, id).position = id == character.partner ? 1 : Hero::kResting;
  callAreas(&Area::begin, world, role);
  turnDay(world, role);
  return role;
}

void prepareTour(World& world, const std::filesystem::path& patch) {
  const std::string account = "tour";
  world.accounts.logIn(account, "tour123", "");
  const auto roles = world.roles.of(account);
  Role& role = roles.empty() ? makeRole(world, account, {.name = "云游客"}) : *roles.front();

  auto changes = readJson<nlohmann::json>(patch);
  if (!changes.is_object()) throw std::runtime_error(patch.string() + " holds no changes of a role");
  try {
    if (const auto shared = changes.find("world"); shared != changes.end()) {
      world.change(*shared);
      changes.erase(shared);
    }
    world.roles.change(role, changes);
    for (Equipment& piece : role.equipment) {
      if (piece.main[0].property == 0) setMainValues(world, piece);
    }
  } catch (const std::exception& error) {
    throw std::runtime_error(patch.string() + ": " + error.what());
  }
}

}  // namespace peer
