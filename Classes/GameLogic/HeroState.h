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

// Kinds of states. The valid kinds are 1 to 6, and the configuration has the kind of each state. Only the first one has
// a name.
enum ESpellType : int32_t { SPELL_TYPE_POSITIVE = 1, SPELL_TYPE_MAX = 7 };

// A *state* is a buff or debuff that acts on a hero. Function names call it a spell. The servers decide the battles and
// send only the icons of states, so the client creates no CState yet.
class CState {
 public:
  CState() = default;

  // Returns null if the configuration lacks the state.
  static std::unique_ptr<CState> ConstructState(const GameNet::_SCSetSpell& record);

  const CHero* owner = nullptr;   // hero on whom the state acts
  const CHero* source = nullptr;  // hero who caused the state

  const SStateBaseData* GetBase() const { return base_; }
  int32_t GetBaseID() const;     // id in the configuration
  int32_t GetOwnerCode() const;  // the owner's heroCode
  int32_t GetOccurCode() const;  // the source's heroCode

 private:
  const SStateBaseData* base_ = nullptr;
};

// The states of one hero.
class CHeroState {
 public:
  static constexpr size_t kMostStates = 10;

  void ReInit(CHero* hero);  // sets the hero, removes all states
  void ReleaseAll();         // removes all states

  CHero* GetHero() const { return hero_; }
  size_t GetSpellCount() const;
  bool AllowAddSpell() const { return GetSpellCount() < kMostStates; }

  // Adds a state that `source` has caused. Returns false if the state has no valid kind, or if the hero has this state
  // or kMostStates others already.
  bool AddSpell(std::unique_ptr<CState> state, const CHero* source);

  // Removes a state. Returns false if the hero doesn't have it.
  bool DelSpellByID(uint16_t stateId);

  // These functions return null if the hero doesn't have the state.
  CState* GetSpellByID(uint16_t stateId) const;
  CState* GetASpell(const SStateBaseData* row) const;
  CState* GetASpell(const CHero* source, int32_t spellType) const;  // first state that `source` has caused

  // Returns the same as GetASpell(row), or null if one of the arguments is null.
  CState* GetASpell(const CHero* hero, const SStateBaseData* row) const {
    return hero && row ? GetASpell(row) : nullptr;
  }

  // Deletes a state that no hero has.
  static void ReclaimSpell(std::unique_ptr<CState> /*state*/) {}

 private:
  using Container = std::map<int32_t, std::unique_ptr<CState>>;  // key: state id

  const Container* GetSpellContainer(int32_t spellType) const;

  CHero* hero_ = nullptr;
  std::array<Container, SPELL_TYPE_MAX - 1> containers_;  // indexed by kind - 1
};

// Nobody calls this yet.
inline std::unique_ptr<CState> new_state() { return std::make_unique<CState>(); }

}  // namespace Halvorn::Data
