#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Halvorn::Data {

class CHeroBase;

// One side of a battle that the client simulates without a server. It doesn't own its heroes, so a hero must be removed
// from it before he is destroyed.
class CBattleHeros {
 public:
  static constexpr size_t kSlots = 7;

  // Puts a hero into a slot. Null empties the slot. The former hero of the slot leaves the lineup (his `position`
  // becomes -1), and the new hero gets his equipment and his skills, except for the innate one.
  void SetBattleHero(size_t slot, CHeroBase* hero);

  CHeroBase* GetBattleHero(size_t slot) const { return slot < kSlots ? heroes_[slot] : nullptr; }
  void RemoveBattleHero(const CHeroBase& hero);
  void ClearBattleHeroInfo() { heroes_ = {}; }

  // --- Nobody calls these yet

  void ClearBattleData() { ClearBattleHeroInfo(); }
  void AddExpToBattleHero(uint32_t experience);  // adds the experience to each hero
  void ReviveAllHeros();
  bool IsAllDie() const;  // also true without heroes
  int getDeadHeroNum() const;

  // Returns the hero in a slot if he is alive. Otherwise, returns the first living hero and sets `slot` to his slot.
  // Returns null if all are dead.
  CHeroBase* getValidTargetHero(size_t& slot) const;

 private:
  std::array<CHeroBase*, kSlots> heroes_{};
};

}  // namespace Halvorn::Data
