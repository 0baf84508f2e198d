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

// Returns the score of the piece that the hero wears, or -1 for an empty slot.
int32_t wornScore(const CHero& hero, uint8_t kind) {
  const CEquip* worn = hero.GetEquip(kind);
  return worn ? worn->GetScore() : -1;
}

// Returns whether the hero can put the piece on, and it is better than the one that he wears.
bool isImprovement(const CHero& hero, const CEquip& piece) {
  if (piece.GetScore() <= wornScore(hero, piece.GetEquipType())) return false;
  return canWear(hero, piece) && piece.GetRequiredHeroLevel() <= hero.GetLevel();
}

// --- The lineup's and the reserve's needs ---

using PieceFilter = bool (*)(const CEquip&);

// Returns the unworn pieces of the same kind that are better than this one. Of equal pieces, the one with the lowest
// uid counts as the best.
std::vector<const CEquip*> findBetterPieces(const CEquip& piece, PieceFilter counts) {
  std::vector<const CEquip*> betterPieces;
  const int32_t score = piece.GetScore();
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& other = static_cast<const CEquip&>(*object);
    if (other.GetOwner() || other.GetEquipType() != piece.GetEquipType() || !counts(other)) continue;

    const int32_t otherScore = other.GetScore();
    const bool isBetter = otherScore > score || (otherScore == score && uid < piece.uid);
    if (isBetter) betterPieces.push_back(&other);
  }
  return betterPieces;
}

// Returns whether one of the heroes needs the unworn piece, however the better pieces are shared out. That is so if his
// rivals could take all better pieces that he can wear: there are at least as many rivals as such pieces. A rival is a
// hero who can use one of these pieces, too. `counts` selects the pieces that are shared out.
bool isNeededBy(const std::vector<const CHero*>& heroes, const CEquip& piece, PieceFilter counts) {
  // This check saves time: callers ask for each piece of a large bag, and most are worse than what everybody wears.
  const auto isImproved = [&piece](const CHero* hero) { return isImprovement(*hero, piece); };
  if (std::ranges::none_of(heroes, isImproved)) return false;

  const std::vector<const CEquip*> betterPieces = findBetterPieces(piece, counts);
  for (const CHero* hero : heroes) {
    if (!isImproved(hero)) continue;

    std::vector<const CEquip*> preferred = betterPieces;
    std::erase_if(preferred, [hero](const CEquip* other) { return !isImprovement(*hero, *other); });
    const auto isRival = [hero, &preferred](const CHero* other) {
      const auto improvesOther = [other](const CEquip* wanted) { return isImprovement(*other, *wanted); };
      return other != hero && std::ranges::any_of(preferred, improvesOther);
    };
    const auto rivals = std::ranges::count_if(heroes, isRival);
    if (std::cmp_less_equal(preferred.size(), rivals)) return true;
  }
  return false;
}

// Returns the partners in the reserve who are unlocked now or after so many levels, in the order in which they join.
// Further copies of a hero aren't among them, because nobody equips these.
std::vector<const CHero*> reservePartners(int levelsLater = 0) {
  std::vector<const CHero*> partners;
  const int lastSlot = tables().heroBaseDataList.partnerCount();
  for (int bagSlot = 1; bagSlot <= lastSlot; ++bagSlot) {
    const CHero* hero = g_player.GetBag().getHero(bagSlot);
    const bool isInReserve = hero && hero->position < 0;
    if (isInReserve && hero->isUnlocked(levelsLater)) partners.push_back(hero);
  }
  return partners;
}

}  // namespace

bool isUpgradeForLineup(const CEquip& piece) {
  std::vector<const CHero*> lineup;
  for (size_t slot = 0; slot < kLineupSlots; ++slot) {
    if (const CHero* hero = g_player.GetHeroFromDisplayList(slot)) lineup.push_back(hero);
  }
  return isNeededBy(lineup, piece, [](const CEquip&) { return true; });
}

bool isUpgradeForReserve(const CEquip& piece) {
  constexpr int kLowestEnhancement = 5;
  const auto isLeftForReserve = [](const CEquip& other) {
    return other.enhanceLevel >= kLowestEnhancement && !isUpgradeForLineup(other);
  };
  return isLeftForReserve(piece) && isNeededBy(reservePartners(), piece, isLeftForReserve);
}

bool isUpgradeForNextMember(const CEquip& piece) {
  constexpr int kSoon = 3;  // levels
  const auto opensSoon = [](const SBattlePosData& slot) {
    return slot.level > g_player.level && slot.level <= g_player.level + kSoon;
  };
  const bool hasSlot = !g_player.IsLineupFull() || std::ranges::any_of(tables().battlePosData, opensSoon);
  if (!hasSlot) return false;

  const std::vector<const CHero*> partners = reservePartners(kSoon);
  return !partners.empty() && findRecommendedPiece(*partners.front(), piece.GetEquipType()) == &piece;
}

// --- Recommendations ---

namespace {

// Returns the sum of the bonuses in the units of GetScore(), where life and energy count a tenth.
int32_t scoreOf(const std::vector<const _SEquipSuitData::Bonus*>& bonuses) {
  int32_t score = 0;
  for (const auto* bonus : bonuses) {
    const bool isLifeOrEnergy = bonus->property == PROPERTY_LIFE || bonus->property == PROPERTY_ENERGY;
    score += isLifeOrEnergy ? bonus->value / 10 : bonus->value;
  }
  return score;
}

// Returns whether the hero should wear the piece: it is an improvement, and gains more than his equipment sets lose.
bool isWorthWearing(const CHero& hero, const CEquip& piece) {
  if (!isImprovement(hero, piece)) return false;
  const uint8_t kind = piece.GetEquipType();
  if (!hero.GetEquip(kind)) return true;

  const int64_t gain = int64_t{piece.GetScore()} - wornScore(hero, kind);
  return gain + scoreOf(equipmentSetBonuses(hero, &piece)) > scoreOf(equipmentSetBonuses(hero));
}

}  // namespace

const CEquip* findRecommendedPiece(const CHero& hero, uint8_t kind) {
  std::multimap<int32_t, const CEquip*, std::greater<>> candidates;  // by score, the best first
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    if (piece.GetEquipType() == kind && isWorthWearing(hero, piece)) candidates.emplace(piece.GetScore(), &piece);
  }

  // isUpgradeForLineup() searches the whole bag, so it is called only until the first piece is found.
  const bool isInLineup = hero.position >= 0;
  for (const auto& [score, piece] : candidates) {
    if (isInLineup || !isUpgradeForLineup(*piece)) return piece;
  }
  return nullptr;
}

// --- Bonuses ---

std::vector<const _SEquipSuitData::Bonus*> equipmentSetBonuses(const CHero& hero, const CEquip* instead) {
  std::map<int32_t, int> pieceCounts;  // by equipment set
  for (uint8_t kind = 1; kind <= CHero::kEquipSlots; ++kind) {
    const bool isReplaced = instead && instead->GetEquipType() == kind;
    const CEquip* worn = isReplaced ? instead : hero.GetEquip(kind);
    const SEquipBaseData* row = worn ? worn->GetBase() : nullptr;
    if (row && row->suit > 0) ++pieceCounts[row->suit];
  }

  std::vector<const _SEquipSuitData::Bonus*> bonuses;
  for (const auto& [id, count] : pieceCounts) {
    const _SEquipSuitData* equipmentSet = tables().equipSuitData.find(id);
    if (!equipmentSet) continue;
    for (const auto& bonus : equipmentSet->bonuses) {
      if (bonus.pieces > 0 && bonus.pieces <= count) bonuses.push_back(&bonus);
    }
  }
  return bonuses;
}

std::optional<double> affinityBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece) {
  const auto* row = piece.GetBase();
  const SBaseProperty* property = row ? row->property(static_cast<size_t>(combination.property)) : nullptr;
  if (!property) return {};

  const double ownValue = property->base / 100.0 + property->growth / 100.0 * piece.enhanceLevel;
  return ownValue * combination.bonus / 100;
}

// --- Markers ---

namespace {

constexpr size_t kAnyType = 0;

bool isWorthWearingForLead(const CEquip& piece) {
  const CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead && isWorthWearing(*lead, piece);
}

}  // namespace

void UpdateBlink(const CEquip& gained) {
  if (!isWorthWearingForLead(gained)) return;
  const size_t type = gained.GetEquipType();
  if (type < g_equipment.better.size()) g_equipment.better.set(type);
  g_equipment.better.set(kAnyType);
}

bool hasBetterEquip(size_t type) {
  if (!g_equipment.better[type]) return false;

  // The marked piece may have been sold since.
  return std::ranges::any_of(g_player.GetObjects(EType::Equip), [type](const auto& entry) {
    const auto& piece = static_cast<const CEquip&>(*entry.second);
    return (type == kAnyType || piece.GetEquipType() == type) && isWorthWearingForLead(piece);
  });
}

void forgetBetterEquip(size_t type) { g_equipment.better.reset(type); }

}  // namespace Halvorn::Data
