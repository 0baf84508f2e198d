#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Halvorn::Data {

class CHeroBase;

// One side of a battle that the client simulates without a server. It only points at its heroes: their owner must
// remove them before they are destroyed.
class CBattleHeros {
 public:
  static constexpr size_t kSlots = 7;

  // Puts a hero into a slot; null empties the slot. The hero who was there leaves the lineup, and gives his equipment
  // and all skills but the innate one to the new hero.
  void SetBattleHero(size_t slot, CHeroBase* hero);

  CHeroBase* GetBattleHero(size_t slot) const { return slot < kSlots ? heroes_[slot] : nullptr; }
  void RemoveBattleHero(const CHeroBase& hero);
  void ClearBattleHeroInfo() { heroes_ = {}; }

  // --- Nobody calls these yet

  void ClearBattleData() { ClearBattleHeroInfo(); }
  void AddExpToBattleHero(uint32_t experience);  // to each hero
  void ReviveAllHeros();
  bool IsAllDie() const;  // also without heroes
  int getDeadHeroNum() const;

  // Returns the hero in a slot. If he is dead or missing, returns the first living hero and changes `slot` to his slot,
  // or returns null if all are dead.
  CHeroBase* getValidTargetHero(size_t& slot) const;

 private:
  std::array<CHeroBase*, kSlots> heroes_{};
};

}  // namespace Halvorn::Data
