/*
 * Keeps the states of one hero in an array of maps, one map per kind, each keyed by state id.
 * Lookups and removals by id go through the configuration row first: its spellType picks the map
 * and its id is the key. ConstructState builds a state from a server record, AddSpell takes it
 * over, and from then on the map owns it, so a pointer from a lookup ends with the state's
 * removal.
 */
#include "Classes/GameLogic/HeroState.h"

#include <algorithm>

#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Rows.h"

namespace Halvorn::Data {

std::unique_ptr<CState> CState::ConstructState(const GameNet::_SCSetSpell& record) {
  const SStateBaseData* base = tables().stateBaseData.GetStateBaseDataByID(record.stateId);
  if (!base) return nullptr;

  // owner and source stay null here; AddSpell fills them in.
  auto state = std::make_unique<CState>();
  state->base_ = base;
  return state;
}

int32_t CState::GetBaseID() const { return column(base_, &SStateBaseData::id, "CState:GetBaseID"); }
int32_t CState::GetOwnerCode() const { return HALVORN_CHECK(owner, "GetOwnerCode") ? owner->heroCode : 0; }
int32_t CState::GetOccurCode() const { return HALVORN_CHECK(source, "GetOccurCode") ? source->heroCode : 0; }

namespace {

bool isValidKind(int32_t spellType) { return spellType >= SPELL_TYPE_POSITIVE && spellType < SPELL_TYPE_MAX; }

}  // namespace

void CHeroState::ReInit(CHero* hero) {
  hero_ = hero;
  ReleaseAll();
}

void CHeroState::ReleaseAll() { containers_ = {}; }

size_t CHeroState::GetSpellCount() const {
  size_t count = 0;
  for (const Container& container : containers_) {
    count += container.size();
  }
  return count;
}

// Returns the states of a kind, or null for an invalid kind. Logs an assertion if the kind is too high.
const CHeroState::Container* CHeroState::GetSpellContainer(int32_t spellType) const {
  HALVORN_CHECK(spellType < SPELL_TYPE_MAX, "GetSpellContainer Type < SPELL_TYPE_MAX");
  // Kind 1 is at index 0 and kind 6 at index 5. A kind of 0 or less gives null without an
  // assertion.
  return isValidKind(spellType) ? &containers_[spellType - 1] : nullptr;
}

bool CHeroState::AddSpell(std::unique_ptr<CState> state, const CHero* source) {
  const SStateBaseData* row = state ? state->GetBase() : nullptr;
  // The limit counts the states of all kinds together. The row belongs to the configuration, so it
  // outlives the move of the state below.
  if (!row || !AllowAddSpell()) return false;
  const bool hasValidKind = GetSpellContainer(row->spellType) != nullptr;
  if (!hasValidKind) return false;

  state->owner = hero_;
  state->source = source;
  Container& container = containers_[row->spellType - 1];
  // try_emplace keeps the state that is already there under this id. The new one is then destroyed
  // with the parameter, and the result is false.
  return container.try_emplace(row->id, std::move(state)).second;
}

bool CHeroState::DelSpellByID(uint16_t stateId) {
  const SStateBaseData* row = tables().stateBaseData.GetStateBaseDataByID(stateId);
  if (!row || !isValidKind(row->spellType)) return false;
  return containers_[row->spellType - 1].erase(row->id) > 0;
}

CState* CHeroState::GetSpellByID(uint16_t stateId) const {
  const SStateBaseData* row = tables().stateBaseData.GetStateBaseDataByID(stateId);
  return row ? GetASpell(row) : nullptr;
}

CState* CHeroState::GetASpell(const SStateBaseData* row) const {
  if (!HALVORN_CHECK(row, "GetASpell")) return nullptr;
  const Container* container = GetSpellContainer(row->spellType);
  if (!container) return nullptr;
  const auto state = container->find(row->id);
  return state != container->end() ? state->second.get() : nullptr;
}

CState* CHeroState::GetASpell(const CHero* source, int32_t spellType) const {
  if (!HALVORN_CHECK(isValidKind(spellType), "GetASpell Type < SPELL_TYPE_MAX && Type >= SPELL_TYPE_POSITIVE")) {
    return nullptr;
  }
  if (!source) return nullptr;

  // The map is sorted, so the first match is the one with the lowest state id. The check above
  // guarantees a container to dereference.
  for (const auto& [id, state] : *GetSpellContainer(spellType)) {
    const bool isFromSource = state->GetOccurCode() == source->heroCode;
    if (isFromSource) return state.get();
  }
  return nullptr;
}

}  // namespace Halvorn::Data
