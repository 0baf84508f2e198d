#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "Classes/Data/ForgeTables.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/Hero.h"

// The player's equipment as a whole.
namespace Halvorn::Data {

constexpr int kCapacityPerExpansion = 10;
size_t equipmentCapacity();  // in the bag; what is worn needs one, too
size_t freeEquipmentCapacity();
inline bool hasRoomForEquipment() { return freeEquipmentCapacity() > 0; }

bool isForRace(const CEquip& piece, uint16_t race);
// Whether the piece is free, made for him, and of a kind that he has a place for; he may have to grow first.
bool canWear(const CHero& hero, const CEquip& piece);
// Whether somebody who fights would be better off with the free piece, however the better ones are shared out: where
// three of them look for trousers, each of the three best that suit him is wanted.
bool isUpgradeForLineup(const CEquip& piece);
// The same for partners who rest, and may have fought in it before: of what those who fight leave, and only of what has
// been enhanced several times.
bool isUpgradeForReserve(const CEquip& piece);
// Whether it is the best of its kind that those who fight leave to the partner who could join them next: a place of the
// lineup is free, or opens soon.
bool isUpgradeForNextMember(const CEquip& piece);
// The free piece of that kind that is recommended to him, or null. Who rests gets what those who fight leave.
const CEquip* findRecommendedPiece(const CHero& hero, uint8_t kind);

// The bonuses that a hero has from suits, or would have with that piece in the place of what he wears there.
std::vector<const _SEquipSuitData::Bonus*> equipmentSetBonuses(const CHero& hero, const CEquip* instead = nullptr);

// What a piece gives besides to a hero whom it suits; none for a property that pieces haven't got.
std::optional<double> affinityBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece);

// Whether the player has gained a piece that is better than what the lead hero wears, by type from 1; 0 for any type.
// The hero page and its tab point it out until he has seen it.
void UpdateBlink(const CEquip& gained);
bool hasBetterEquip(size_t type);
void forgetBetterEquip(size_t type);

}  // namespace Halvorn::Data
