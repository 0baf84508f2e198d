#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Halvorn::Data {

class CHeroBase;

// One side of a battle that is fought on the device. The heroes belong to others.
class CBattleHeros {
 public:
  static constexpr size_t kSlots = 7;

  // Who stood there hands equipment and extra skills over to him, and has no place any more.
  void SetBattleHero(size_t slot, CHeroBase* hero);
  CHeroBase* GetBattleHero(size_t slot) const { return slot < kSlots ? heroes_[slot] : nullptr; }
  void RemoveBattleHero(const CHeroBase& hero);
  void ClearBattleHeroInfo() { heroes_ = {}; }

  // --- Nobody calls these yet
  void ClearBattleData() { ClearBattleHeroInfo(); }
  void AddExpToBattleHero(uint32_t experience);
  void ReviveAllHeros();

  bool IsAllDie() const;
  int getDeadHeroNum() const;
  // The hero of the slot when it lives, else the first one that does, whose slot is told. None when all are dead.
  CHeroBase* getValidTargetHero(size_t& slot) const;

 private:
  std::array<CHeroBase*, kSlots> heroes_{};
};

}  // namespace Halvorn::Data
