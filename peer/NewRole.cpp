#include "peer/NewRole.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "peer/Area.h"

namespace peer {
namespace {

// Blanks of any width, and marks without one: with them a name looks empty, or like another's.
bool isInvisible(uint32_t letter) {
  constexpr std::pair<uint32_t, uint32_t> kInvisible[] = {
      {0x80, 0xA0},     {0xAD, 0xAD},     {0x115F, 0x1160}, {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x206F},
      {0x3000, 0x3000}, {0x3164, 0x3164}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}};
  return std::ranges::any_of(kInvisible,
                             [&](const auto& range) { return letter >= range.first && letter <= range.second; });
}

}  // namespace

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
    const int more = byte < 0xE0 ? 1 : byte < 0xF0 ? 2 : 3;
    uint32_t letter = byte & (0x3Fu >> more);
    for (int left = more; left > 0; --left) {
      if (++i == name.size() || (name[i] & 0xC0) != 0x80) return false;
      letter = letter << 6 | (name[i] & 0x3Fu);
    }
    if (isInvisible(letter)) return false;
  }
  return true;
}

Role& makeRole(World& world, const std::string& account, const Character& character) {
  Role& role = world.roles.create(account, character.name);
  role.sex = character.sex;
  role.race = character.race;
  addHero(world, role, character.race).position = 0;
  for (const uint16_t id : partners(world)) {
    addHero(world, role, id).position = id == character.partner ? 1 : Hero::kOutsideLineup;
  }
  callAreas(&Area::onRoleCreated, world, role);
  startNewDayIfDue(world, role);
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
