#pragma once

#include <cstddef>
#include <optional>

#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/Hero.h"

// The player's equipment as a whole.
namespace Halvorn::Data {

constexpr int kPlacesPerExpansion = 10;
size_t gearPlaces();  // in the bag; what is worn needs one, too
size_t freeGearPlaces();
inline bool hasGearPlace() { return freeGearPlaces() > 0; }

bool isForRace(const CEquip& piece, uint16_t race);
// Whether the piece is free, and made for him; he may have to grow first.
bool canWear(const CHero& hero, const CEquip& piece);
// Whether the hero could put the piece on now, and would be better off.
bool isBetterFor(const CHero& hero, const CEquip& piece);
bool hasBetterFor(const CHero& hero, uint8_t kind, int32_t score = -1);  // also better than that score
bool isBestFor(const CHero& hero, const CEquip& piece);                  // of those that are

// What a piece gives besides to a hero whom it suits; none for a property that pieces haven't got.
std::optional<double> suitingBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece);

// Whether the player has gained a piece that is better than what the lead hero wears, by type from 1; 0 for any type.
// The hero page and its tab point it out until he has seen it.
void UpdateBlink(const CEquip& gained);
bool hasBetterEquip(size_t type);
void forgetBetterEquip(size_t type);

}  // namespace Halvorn::Data
