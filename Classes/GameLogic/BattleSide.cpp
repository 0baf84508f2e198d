/*
 * Keeps the lineup as an array of raw pointers in which null marks an empty slot. Replacing a hero
 * hands his equipment and skills on, while removing him just clears the pointer. The queries skip
 * empty slots and judge a hero by his current life.
 */
#include "Classes/GameLogic/BattleSide.h"

#include <algorithm>
#include <utility>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {
namespace {

bool isAlive(const CHeroBase* hero) { return hero && hero->GetLife() > 0; }

}  // namespace

void CBattleHeros::SetBattleHero(size_t slot, CHeroBase* hero) {
  if (slot >= kSlots) return;
  CHeroBase* former = std::exchange(heroes_[slot], hero);
  // Without the second test, a hero who is put into his own slot again would lose his `position`.
  if (!former || former == hero) return;

  // Monsters have no equipment, and their skills stay with them.
  auto* formerHero = dynamic_cast<CHero*>(former);
  // The cast gives null for a monster and for an emptied slot, so nothing is handed over in these
  // cases.
  auto* newHero = dynamic_cast<CHero*>(hero);
  if (formerHero && newHero) formerHero->SetEquipAndSkillToOthers(*newHero);
  former->position = -1;
}

void CBattleHeros::RemoveBattleHero(const CHeroBase& hero) {
  const auto isHero = [&hero](const CHeroBase* other) { return other == &hero; };
  // Compares addresses, and leaves the hero's `position` as it is.
  std::ranges::replace_if(heroes_, isHero, nullptr);
}

void CBattleHeros::AddExpToBattleHero(uint32_t experience) {
  for (CHeroBase* fighter : heroes_) {
    if (auto* hero = dynamic_cast<CHero*>(fighter)) hero->LevelUp(experience);
  }
}

void CBattleHeros::ReviveAllHeros() {
  for (CHeroBase* hero : heroes_) {
    if (hero) hero->Revive();
  }
}

bool CBattleHeros::IsAllDie() const { return std::ranges::none_of(heroes_, isAlive); }

int CBattleHeros::getDeadHeroNum() const {
  const auto isDead = [](const CHeroBase* hero) { return hero && !isAlive(hero); };
  return static_cast<int>(std::ranges::count_if(heroes_, isDead));
}

CHeroBase* CBattleHeros::getValidTargetHero(size_t& slot) const {
  CHeroBase* wanted = GetBattleHero(slot);
  if (isAlive(wanted)) return wanted;

  const auto first = std::ranges::find_if(heroes_, isAlive);
  if (first == heroes_.end()) return nullptr;
  // The caller's slot changes only when another hero is chosen.
  slot = first - heroes_.begin();
  return *first;
}

}  // namespace Halvorn::Data
