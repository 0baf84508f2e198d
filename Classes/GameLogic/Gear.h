#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "Classes/Data/ForgeTables.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/GameLogic/Hero.h"

// The player's equipment as a whole: how many pieces the player can own, and which hero should wear which piece.
namespace Halvorn::Data {

// --- Capacity: the number of pieces that the player can own, including worn ones

constexpr int kCapacityPerExpansion = 10;  // pieces for each bag expansion

size_t equipmentCapacity();
size_t freeEquipmentCapacity();
inline bool hasRoomForEquipment() { return freeEquipmentCapacity() > 0; }

// --- Who can wear a piece

// Returns whether heroes of a character class can wear the piece.
bool isForRace(const CEquip& piece, uint16_t race);

// Returns whether the piece is unworn, and the hero has the right character class and a slot for it. His level may
// still be too low.
bool canWear(const CHero& hero, const CEquip& piece);

// --- Who should wear a piece

// Returns whether the unworn piece may be the best one that remains for a hero of the lineup, after other heroes have
// taken better ones. If three heroes look for trousers, for example, this is true for the three best pairs that they
// can wear.
bool isUpgradeForLineup(const CEquip& piece);

// Returns whether the unworn piece may be the best one that remains for a partner in the reserve. The reserve only gets
// pieces that the lineup doesn't need. Of these, only pieces with several enhancements count: a partner may have worn
// them when he was in the lineup.
bool isUpgradeForReserve(const CEquip& piece);

// Returns whether the piece is recommended to the partner who can join the lineup next. Returns false if the lineup is
// full and won't get another slot soon.
bool isUpgradeForNextMember(const CEquip& piece);

// Returns the unworn piece of a kind that the hero should wear, or null if his own piece is at least as good. A hero in
// the reserve only gets pieces that the lineup doesn't need.
const CEquip* findRecommendedPiece(const CHero& hero, uint8_t kind);

// --- Bonuses

// Returns the bonuses that the hero has for wearing several pieces of an equipment set. If `replacement` is given,
// returns the bonuses that he would have with it in place of his own piece of the same kind.
std::vector<const _SEquipSuitData::Bonus*> equipmentSetBonuses(const CHero& hero, const CEquip* replacement = nullptr);

// Returns the value that a hero's affinity for the piece adds to `combination.property`. Returns nothing if the piece
// itself lacks this property.
std::optional<double> affinityBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece);

// --- Markers for better equipment
//
// When the player receives a piece that the lead hero should wear, a marker appears on the slot for its kind on the
// hero page, and another one on the tab that opens this page. Each marker stays until the player has tapped there.

// Shows both markers if the lead hero should wear this piece.
void UpdateBlink(const CEquip& gained);

// `kind` says which marker is meant: that of a kind of equipment, or with kAnyEquipKind, that of the tab.
constexpr size_t kAnyEquipKind = 0;
bool hasBetterEquip(size_t kind);     // whether the marker is shown
void forgetBetterEquip(size_t kind);  // removes the marker

}  // namespace Halvorn::Data
