#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "Classes/Data/ForgeTables.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/Hero.h"

// The player's equipment as a whole: how much of it fits into the bag, and which hero should wear which piece.
namespace Halvorn::Data {

// --- Capacity: the number of pieces that the player can own. Worn pieces count, too.

constexpr int kCapacityPerExpansion = 10;  // of the bag

size_t equipmentCapacity();
size_t freeEquipmentCapacity();
inline bool hasRoomForEquipment() { return freeEquipmentCapacity() > 0; }

// --- Who can wear a piece

// Returns whether a character class can wear the piece.
bool isForRace(const CEquip& piece, uint16_t race);

// Returns whether the piece is unworn, and fits the hero's class and slots. His level may still be too low.
bool canWear(const CHero& hero, const CEquip& piece);

// --- Who should wear a piece

// Returns whether a hero of the lineup may need the unworn piece, however the better pieces are shared out. If three
// heroes look for trousers, for example, each of them needs the three best trousers that he can wear.
bool isUpgradeForLineup(const CEquip& piece);

// Does the same for the partners in the reserve, who may have worn the piece in the lineup before. Only pieces that
// were enhanced several times count, and only those that the lineup doesn't need.
bool isUpgradeForReserve(const CEquip& piece);

// Returns whether the piece is recommended to the partner who can join the lineup next. Returns false while the lineup
// is full, unless its next slot opens soon.
bool isUpgradeForNextMember(const CEquip& piece);

// Returns the best unworn piece of a kind for the hero, or null if what he wears is as good. A hero in the reserve gets
// only what the lineup doesn't need.
const CEquip* findRecommendedPiece(const CHero& hero, uint8_t kind);

// --- Bonuses

// Returns the hero's bonuses for equipment sets. With `instead`, he counts as wearing this piece in place of his piece
// of the same kind.
std::vector<const _SEquipSuitData::Bonus*> equipmentSetBonuses(const CHero& hero, const CEquip* instead = nullptr);

// Returns the value that a hero's affinity to the piece adds to `combination.property`. Returns nothing if the piece
// lacks this property.
std::optional<double> affinityBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece);

// --- Markers
//
// If the player receives a better piece for the lead hero, the hero page marks its slot, and the tab marks the page,
// until the player has opened them.

// Sets the marker for the kind of this piece, if the lead hero should wear it.
void UpdateBlink(const CEquip& gained);

// Return and clear a marker. `type` is the kind of the piece, from 1, or 0 for the tab, whose marker stands for all
// kinds.
bool hasBetterEquip(size_t type);
void forgetBetterEquip(size_t type);

}  // namespace Halvorn::Data
