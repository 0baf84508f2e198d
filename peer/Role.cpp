#include "peer/Role.h"

namespace peer {

uint32_t Role::countOf(uint16_t item) const {
  const auto pile = std::ranges::find(items, item, &Item::id);
  return pile == items.end() ? 0 : pile->count;
}

uint64_t Role::addItem(uint16_t item, uint32_t count) {
  auto pile = std::ranges::find(items, item, &Item::id);
  if (pile == items.end()) pile = items.insert(pile, {.uid = newUid(), .id = item});
  pile->count += count;
  return pile->uid;
}

bool Role::removeItem(uint16_t item, uint32_t count) {
  const auto pile = std::ranges::find(items, item, &Item::id);
  if (pile == items.end() || pile->count < count) return false;

  pile->count -= count;
  if (pile->count == 0) items.erase(pile);
  return true;
}

void Role::remove(uint64_t uid) {
  if (const Hero* hero = find(heroes, uid)) {
    // A hero's innate skill, which is always in his first slot, is removed together with him.
    const uint64_t innateSkill = hero->battleSkills[0];
    if (innateSkill != 0) remove(innateSkill);
  }

  const auto hasUid = [&](const auto& object) { return object.uid == uid; };
  std::erase_if(heroes, hasUid);
  std::erase_if(skills, hasUid);
  std::erase_if(equipment, hasUid);

  // Nothing may refer to the removed object any more.
  for (Equipment& piece : equipment) {
    if (piece.wearer == uid) piece.wearer = 0;
  }
  for (Hero& hero : heroes) {
    std::ranges::replace(hero.battleSkills, uid, 0);
    std::ranges::replace(hero.arenaSkills, uid, 0);
  }
}

}  // namespace peer
