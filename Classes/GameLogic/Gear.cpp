#include "Classes/GameLogic/Gear.h"

#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"

namespace Halvorn::Data {

// --- Capacity ---

size_t equipmentCapacity() {
  constexpr int kWithoutExpansions = 50;
  const int expansions = std::max<int>(g_player.bagExpansions, 0);
  return static_cast<size_t>(kWithoutExpansions + kCapacityPerExpansion * expansions);
}

size_t freeEquipmentCapacity() {
  const size_t capacity = equipmentCapacity();
  const size_t owned = g_player.GetObjects(EType::Equip).size();
  return capacity - std::min(capacity, owned);
}

// --- Who can wear a piece ---

bool isForRace(const CEquip& piece, uint16_t race) {
  constexpr uint16_t kAnyRace = 4;
  return piece.GetRaceLimit() == kAnyRace || piece.GetRaceLimit() == race;
}

bool canWear(const CHero& hero, const CEquip& piece) {
  constexpr uint8_t kLastKindOfPartners = 4;
  const bool hasSlot = hero.isLead() || piece.GetEquipType() <= kLastKindOfPartners;
  return !piece.GetOwner() && hasSlot && isForRace(piece, hero.GetRace());
}

namespace {

// Returns the score of the hero's piece of a kind, or -1 if he wears none.
int32_t wornScore(const CHero& hero, uint8_t kind) {
  const CEquip* worn = hero.GetEquip(kind);
  return worn ? worn->GetScore() : -1;
}

// Returns whether the hero can put the piece on now, and it has a higher score than his own piece of the same kind.
bool isImprovement(const CHero& hero, const CEquip& piece) {
  if (piece.GetScore() <= wornScore(hero, piece.GetEquipType())) return false;
  return canWear(hero, piece) && piece.GetRequiredHeroLevel() <= hero.GetLevel();
}

// --- Needs of the lineup and the reserve ---

using Heroes = std::vector<const CHero*>;
using Pieces = std::vector<const CEquip*>;
using PieceFilter = bool (*)(const CEquip&);

// Returns the available unworn pieces of the same kind that are better than this one. Of pieces with equal scores, the
// one with the lower uid counts as better.
Pieces findBetterPieces(const CEquip& piece, PieceFilter isAvailable) {
  Pieces betterPieces;
  const int32_t score = piece.GetScore();
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& other = static_cast<const CEquip&>(*object);
    if (other.GetOwner() || other.GetEquipType() != piece.GetEquipType()) continue;
    if (!isAvailable(other)) continue;

    const int32_t otherScore = other.GetScore();
    const bool isBetter = otherScore > score || (otherScore == score && uid < piece.uid);
    if (isBetter) betterPieces.push_back(&other);
  }
  return betterPieces;
}

// Returns the number of other heroes for whom at least one of the pieces is an improvement.
size_t countRivals(const Heroes& heroes, const CHero* hero, const Pieces& pieces) {
  const auto isRival = [&](const CHero* other) {
    const auto isForOther = [other](const CEquip* piece) { return isImprovement(*other, *piece); };
    return other != hero && std::ranges::any_of(pieces, isForOther);
  };
  return static_cast<size_t>(std::ranges::count_if(heroes, isRival));
}

// Returns whether the unworn piece may be the best one that remains for one of the heroes, because the other heroes can
// take all better pieces. `isAvailable` selects the pieces that the heroes can get.
bool isNeededBy(const Heroes& heroes, const CEquip& piece, PieceFilter isAvailable) {
  // Callers ask for each piece of a large bag, and most pieces are worse than what everybody wears. For these, this
  // check saves the slow search below.
  const auto canUsePiece = [&piece](const CHero* hero) { return isImprovement(*hero, piece); };
  if (std::ranges::none_of(heroes, canUsePiece)) return false;

  const Pieces betterPieces = findBetterPieces(piece, isAvailable);
  for (const CHero* hero : heroes) {
    if (!canUsePiece(hero)) continue;

    Pieces preferredPieces = betterPieces;
    std::erase_if(preferredPieces, [hero](const CEquip* better) { return !isImprovement(*hero, *better); });
    const bool canOthersTakeAll = countRivals(heroes, hero, preferredPieces) >= preferredPieces.size();
    if (canOthersTakeAll) return true;
  }
  return false;
}

// Returns the partners in the reserve who are unlocked, or will be after `levelsLater` further levels of the player.
// They have the order of the bag.
Heroes reservePartners(int levelsLater = 0) {
  // Slot 0 of the bag has the lead hero, and each of the next slots has another partner. Further copies of a partner
  // come after them. They are left out, because nobody equips them.
  constexpr int kFirstPartnerSlot = 1;
  const int lastPartnerSlot = tables().heroBaseDataList.partnerCount();

  Heroes partners;
  for (int bagSlot = kFirstPartnerSlot; bagSlot <= lastPartnerSlot; ++bagSlot) {
    const CHero* hero = g_player.GetBag().getHero(bagSlot);
    const bool isInReserve = hero && hero->position < 0;
    if (isInReserve && hero->isUnlocked(levelsLater)) partners.push_back(hero);
  }
  return partners;
}

}  // namespace

bool isUpgradeForLineup(const CEquip& piece) {
  Heroes lineup;
  for (size_t slot = 0; slot < kLineupSlots; ++slot) {
    if (const CHero* hero = g_player.GetHeroFromDisplayList(slot)) lineup.push_back(hero);
  }
  const auto isAnyPiece = [](const CEquip&) { return true; };  // the lineup can get all pieces
  return isNeededBy(lineup, piece, isAnyPiece);
}

bool isUpgradeForReserve(const CEquip& piece) {
  constexpr int kLowestEnhancement = 5;
  const auto isAvailable = [](const CEquip& other) {
    return other.enhanceLevel >= kLowestEnhancement && !isUpgradeForLineup(other);
  };
  return isAvailable(piece) && isNeededBy(reservePartners(), piece, isAvailable);
}

bool isUpgradeForNextMember(const CEquip& piece) {
  constexpr int kLevelsSoon = 3;
  const auto opensSoon = [](const SBattlePosData& slot) {
    return slot.level > g_player.level && slot.level <= g_player.level + kLevelsSoon;
  };
  const bool canSomebodyJoin = !g_player.IsLineupFull() || std::ranges::any_of(tables().battlePosData, opensSoon);
  if (!canSomebodyJoin) return false;

  const Heroes partners = reservePartners(kLevelsSoon);
  if (partners.empty()) return false;
  const CHero& nextMember = *partners.front();
  return findRecommendedPiece(nextMember, piece.GetEquipType()) == &piece;
}

// --- Recommendations ---

namespace {

// Returns the score of the bonuses. As in GetScore(), ten points of life or energy are worth as much as one point of
// another property.
int32_t scoreOf(const std::vector<const _SEquipSuitData::Bonus*>& bonuses) {
  int32_t score = 0;
  for (const auto* bonus : bonuses) {
    const bool isLifeOrEnergy = bonus->property == PROPERTY_LIFE || bonus->property == PROPERTY_ENERGY;
    score += isLifeOrEnergy ? bonus->value / 10 : bonus->value;
  }
  return score;
}

// Returns whether the hero should wear the piece. It must be better than his own piece of the same kind, even if the
// exchange costs him bonuses for equipment sets.
bool isWorthWearing(const CHero& hero, const CEquip& piece) {
  if (!isImprovement(hero, piece)) return false;
  const uint8_t kind = piece.GetEquipType();
  if (!hero.GetEquip(kind)) return true;

  const int64_t scoreGained = int64_t{piece.GetScore()} - wornScore(hero, kind);
  const int32_t bonusesNow = scoreOf(equipmentSetBonuses(hero));
  const int32_t bonusesThen = scoreOf(equipmentSetBonuses(hero, &piece));
  return scoreGained + bonusesThen > bonusesNow;
}

}  // namespace

const CEquip* findRecommendedPiece(const CHero& hero, uint8_t kind) {
  std::multimap<int32_t, const CEquip*, std::greater<>> candidates;  // key: score, best first
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    if (piece.GetEquipType() == kind && isWorthWearing(hero, piece)) candidates.emplace(piece.GetScore(), &piece);
  }

  // A hero in the reserve doesn't get pieces that the lineup needs. isUpgradeForLineup() searches the whole bag, so it
  // is only called until a piece is found.
  const bool isInLineup = hero.position >= 0;
  for (const auto& [score, piece] : candidates) {
    if (isInLineup || !isUpgradeForLineup(*piece)) return piece;
  }
  return nullptr;
}

// --- Bonuses ---

std::vector<const _SEquipSuitData::Bonus*> equipmentSetBonuses(const CHero& hero, const CEquip* replacement) {
  std::map<int32_t, int> pieceCounts;  // key: id of the equipment set
  for (uint8_t kind = 1; kind <= CHero::kEquipSlots; ++kind) {
    const bool isReplaced = replacement && replacement->GetEquipType() == kind;
    const CEquip* piece = isReplaced ? replacement : hero.GetEquip(kind);
    const SEquipBaseData* row = piece ? piece->GetBase() : nullptr;
    if (row && row->suit > 0) ++pieceCounts[row->suit];
  }

  std::vector<const _SEquipSuitData::Bonus*> bonuses;
  for (const auto& [setId, count] : pieceCounts) {
    const _SEquipSuitData* equipmentSet = tables().equipSuitData.find(setId);
    if (!equipmentSet) continue;
    for (const auto& bonus : equipmentSet->bonuses) {
      const bool isActive = bonus.pieces > 0 && bonus.pieces <= count;
      if (isActive) bonuses.push_back(&bonus);
    }
  }
  return bonuses;
}

std::optional<double> affinityBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece) {
  const SEquipBaseData* row = piece.GetBase();
  const SBaseProperty* property = row ? row->property(static_cast<size_t>(combination.property)) : nullptr;
  if (!property) return {};

  // The table has hundredths of the piece's values, and the combination has a percentage.
  const double pieceValue = property->base / 100.0 + property->growth / 100.0 * piece.enhanceLevel;
  return pieceValue * combination.bonus / 100;
}

// --- Markers for better equipment ---

namespace {

bool isWorthWearingForLead(const CEquip& piece) {
  const CHero* lead = g_player.FindLeadHero();
  return lead && isWorthWearing(*lead, piece);
}

}  // namespace

void UpdateBlink(const CEquip& gained) {
  if (!isWorthWearingForLead(gained)) return;
  const size_t kind = gained.GetEquipType();
  if (kind < g_equipment.better.size()) g_equipment.better.set(kind);
  g_equipment.better.set(kAnyEquipKind);
}

bool hasBetterEquip(size_t kind) {
  if (!g_equipment.better[kind]) return false;

  // Since the marker was set, the player may have sold the piece.
  return std::ranges::any_of(g_player.GetObjects(EType::Equip), [kind](const auto& entry) {
    const auto& piece = static_cast<const CEquip&>(*entry.second);
    const bool isOfKind = kind == kAnyEquipKind || piece.GetEquipType() == kind;
    return isOfKind && isWorthWearingForLead(piece);
  });
}

void forgetBetterEquip(size_t kind) { g_equipment.better.reset(kind); }

}  // namespace Halvorn::Data
