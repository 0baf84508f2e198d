#include "Classes/GameLogic/Gear.h"

#include <algorithm>

#include "Classes/Data/ItemTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"

namespace Halvorn::Data {

size_t gearPlaces() {
  constexpr int kFirst = 50;
  return static_cast<size_t>(kFirst + kPlacesPerExpansion * std::max<int>(g_player.bagExpansions, 0));
}

size_t freeGearPlaces() {
  const size_t places = gearPlaces();
  return places - std::min(places, g_player.GetObjects(EType::Equip).size());
}

bool isForRace(const CEquip& piece, uint16_t race) {
  constexpr uint16_t kAnyRace = 4;
  return piece.GetRaceLimit() == kAnyRace || piece.GetRaceLimit() == race;
}

bool canWear(const CHero& hero, const CEquip& piece) { return !piece.GetOwner() && isForRace(piece, hero.GetRace()); }

bool isBetterFor(const CHero& hero, const CEquip& piece) {
  if (!canWear(hero, piece) || piece.GetWearingLevel() > hero.GetLevel()) return false;
  const CEquip* worn = hero.GetEquip(piece.GetEquipType());
  return !worn || piece.GetScore() > worn->GetScore();
}

bool hasBetterFor(const CHero& hero, uint8_t kind, int32_t score) {
  return std::ranges::any_of(g_player.GetObjects(EType::Equip), [&](const auto& entry) {
    const auto& piece = static_cast<const CEquip&>(*entry.second);
    return piece.GetEquipType() == kind && piece.GetScore() > score && isBetterFor(hero, piece);
  });
}

bool isBestFor(const CHero& hero, const CEquip& piece) {
  return isBetterFor(hero, piece) && !hasBetterFor(hero, piece.GetEquipType(), piece.GetScore());
}

std::optional<double> suitingBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece) {
  const auto* row = piece.GetBase();
  const SBaseProperty* own = row ? row->property(static_cast<size_t>(combination.property)) : nullptr;
  if (!own) return {};
  const double value = own->base / 100.0 + own->growth / 100.0 * piece.enhanceLevel;
  return value * combination.bonus / 100;
}

namespace {

bool isBetter(const CEquip& piece) {
  const CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead && isBetterFor(*lead, piece);
}

}  // namespace

void UpdateBlink(const CEquip& gained) {
  if (!isBetter(gained)) return;
  const size_t type = gained.GetEquipType();
  if (type < g_equipment.better.size()) g_equipment.better.set(type);
  g_equipment.better.set(0);
}

// It may be sold by now.
bool hasBetterEquip(size_t type) {
  return g_equipment.better[type] && std::ranges::any_of(g_player.GetObjects(EType::Equip), [type](const auto& entry) {
           const auto& piece = static_cast<const CEquip&>(*entry.second);
           return (type == 0 || piece.GetEquipType() == type) && !piece.GetOwner() && isBetter(piece);
         });
}

void forgetBetterEquip(size_t type) { g_equipment.better.reset(type); }

}  // namespace Halvorn::Data
