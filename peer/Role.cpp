#include "peer/Role.h"

namespace peer {

uint32_t Role::countOf(uint16_t item) const {
  const auto pile = std::ranges::find(items, item, &Item::id);
  return pile == items.end() ? 0 : pile->count;
}

uint64_t Role::addItem(uint16_t item, uint32_t count) {
  auto pile = std::ranges::find(items, item, &Item::id);
  if (pile == items.end()) pile = items.insert(pile, {newUid(), item, 0});
  pile->count += count;
  return pile->uid;
}

bool Role::takeItem(uint16_t item, uint32_t count) {
  const auto pile = std::ranges::find(items, item, &Item::id);
  if (pile == items.end() || pile->count < count) return false;
  if ((pile->count -= count) == 0) items.erase(pile);
  return true;
}

void Role::remove(uint64_t uid) {
  if (const Hero* hero = find(heroes, uid); hero && hero->battleSkills[0]) remove(hero->battleSkills[0]);
  const auto isIt = [&](const auto& object) { return object.uid == uid; };
  std::erase_if(heroes, isIt);
  std::erase_if(skills, isIt);
  std::erase_if(equipment, isIt);
  for (Equipment& piece : equipment) {
    if (piece.wearer == uid) piece.wearer = 0;
  }
  for (Hero& hero : heroes) {
    std::ranges::replace(hero.battleSkills, uid, 0);
    std::ranges::replace(hero.arenaSkills, uid, 0);
  }
}

}  // namespace peer
