#include "Classes/GameLogic/BattleSide.h"

#include <algorithm>
#include <utility>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

namespace {
bool lives(const CHeroBase* hero) { return hero && hero->GetLife() > 0; }
}  // namespace

void CBattleHeros::SetBattleHero(size_t slot, CHeroBase* hero) {
  CHeroBase* former = slot < kSlots ? std::exchange(heroes_[slot], hero) : hero;
  if (!former || former == hero) return;
  auto* giver = dynamic_cast<CHero*>(former);
  auto* taker = dynamic_cast<CHero*>(hero);
  if (giver && taker) giver->SetEquipAndSkillToOthers(*taker);
  former->position = -1;
}

void CBattleHeros::RemoveBattleHero(const CHeroBase& hero) {
  std::ranges::replace_if(heroes_, [&hero](const CHeroBase* each) { return each == &hero; }, nullptr);
}

void CBattleHeros::AddExpToBattleHero(uint32_t experience) {
  for (CHeroBase* each : heroes_) {
    if (auto* hero = dynamic_cast<CHero*>(each)) hero->LevelUp(experience);
  }
}

void CBattleHeros::ReviveAllHeros() {
  for (CHeroBase* hero : heroes_) {
    if (hero) hero->Revive();
  }
}

bool CBattleHeros::IsAllDie() const { return std::ranges::none_of(heroes_, lives); }

int CBattleHeros::getDeadHeroNum() const {
  return static_cast<int>(std::ranges::count_if(heroes_, [](const CHeroBase* hero) { return hero && !lives(hero); }));
}

CHeroBase* CBattleHeros::getValidTargetHero(size_t& slot) const {
  if (lives(GetBattleHero(slot))) return heroes_[slot];
  const auto first = std::ranges::find_if(heroes_, lives);
  if (first == heroes_.end()) return nullptr;
  slot = first - heroes_.begin();
  return *first;
}

}  // namespace Halvorn::Data
