#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SStateBaseData;
}

namespace Halvorn::Data {

class CHero;

// Kinds of states; each has a container of its own.
enum ESpellType : int32_t { SPELL_TYPE_POSITIVE = 1, SPELL_TYPE_MAX = 7 };

// A buff or debuff that acts on a hero. The servers count the battles, so no hero has any yet.
class CState {
 public:
  CState() = default;

  // None when the configuration has no such state.
  static std::unique_ptr<CState> ConstructState(const GameNet::_SCSetSpell& record);

  const CHero* owner = nullptr;   // on whom it acts
  const CHero* source = nullptr;  // who caused it

  const SStateBaseData* GetBase() const { return base_; }
  int32_t GetBaseID() const;
  int32_t GetOwnerCode() const;
  int32_t GetOccurCode() const;

 private:
  const SStateBaseData* base_ = nullptr;
};

inline std::unique_ptr<CState> new_state() { return std::make_unique<CState>(); }

// The states of one hero.
class CHeroState {
 public:
  static constexpr size_t kMostStates = 10;

  // For a hero built anew: no states.
  void ReInit(CHero* hero);
  void ReleaseAll();

  size_t GetSpellCount() const;
  bool AllowAddSpell() const { return GetSpellCount() < kMostStates; }

  // Files a state of this hero. False when it carries as many as it can, or this one already.
  bool AddSpell(std::unique_ptr<CState> state, const CHero* source);
  bool DelSpellByID(uint16_t stateId);

  CState* GetSpellByID(uint16_t stateId) const;
  CState* GetASpell(const SStateBaseData* row) const;
  CState* GetASpell(const CHero* source, int32_t spellType) const;  // the first that this hero caused

  CHero* GetHero() const { return hero_; }

  CState* GetASpell(const CHero* hero, const SStateBaseData* row) const {
    return hero && row ? GetASpell(row) : nullptr;
  }
  static void ReclaimSpell(std::unique_ptr<CState> /*state*/) {}  // which ends here

 private:
  using Container = std::map<int32_t, std::unique_ptr<CState>>;  // by state id

  const Container* GetSpellContainer(int32_t spellType) const;

  CHero* hero_ = nullptr;
  std::array<Container, SPELL_TYPE_MAX> containers_;  // of spell type 1 and so on
};

}  // namespace Halvorn::Data
