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
namespace {

bool canPutOn(const CHero& hero, const CEquip& piece) {
  return canWear(hero, piece) && piece.GetRequiredHeroLevel() <= hero.GetLevel();
}

int32_t scoreInPlace(const CHero& hero, uint8_t kind) {
  const CEquip* worn = hero.GetEquip(kind);
  return worn ? worn->GetScore() : -1;
}

// As scores count them: life in tens.
int32_t pointsOf(const std::vector<const _SEquipSuitData::Bonus*>& bonuses) {
  int32_t points = 0;
  for (const auto* bonus : bonuses) {
    points += bonus->property == PROPERTY_LIFE || bonus->property == PROPERTY_ENERGY ? bonus->value / 10 : bonus->value;
  }
  return points;
}

// Whether it is recommended to him: it is better than what he wears, and gives more than his suit loses.
bool isWorthWearing(const CHero& hero, const CEquip& piece) {
  const uint8_t kind = piece.GetEquipType();
  const int64_t gain = int64_t{piece.GetScore()} - scoreInPlace(hero, kind);
  if (gain <= 0 || !canPutOn(hero, piece)) return false;
  return !hero.GetEquip(kind) ||
         gain + pointsOf(equipmentSetBonuses(hero, &piece)) > pointsOf(equipmentSetBonuses(hero));
}

// Whether one of them would be better off with the free piece, however the better ones are shared out: his rivals are
// those who could take one that he would rather have, of those that count. It is asked for each piece of a large bag,
// and most are worse than what everybody wears.
template <class Counts>
bool isWantedBy(const std::vector<const CHero*>& heroes, const CEquip& piece, Counts counts) {
  const uint8_t kind = piece.GetEquipType();
  const auto suits = [kind](const CHero* hero, const CEquip* one) {
    return one->GetScore() > scoreInPlace(*hero, kind) && canPutOn(*hero, *one);
  };
  const auto suitsWith = [&](const CHero* hero) { return suits(hero, &piece); };
  if (std::ranges::none_of(heroes, suitsWith)) return false;

  const int32_t score = piece.GetScore();
  std::vector<const CEquip*> better;
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& other = static_cast<const CEquip&>(*object);
    if (other.GetOwner() || other.GetEquipType() != kind || !counts(other)) continue;
    if (other.GetScore() > score || (other.GetScore() == score && uid < piece.uid)) better.push_back(&other);
  }
  return std::ranges::any_of(heroes, [&](const CHero* hero) {
    if (!suitsWith(hero)) return false;
    std::vector<const CEquip*> preferred = better;
    std::erase_if(preferred, [&](const CEquip* one) { return !suits(hero, one); });
    const auto isRival = [&](const CHero* other) {
      return other != hero && std::ranges::any_of(preferred, [&](const CEquip* one) { return suits(other, one); });
    };
    return std::cmp_less_equal(preferred.size(), std::ranges::count_if(heroes, isRival));
  });
}

// In their order, and without those who are still locked so many levels later. Nobody dresses other heroes.
std::vector<const CHero*> restingPartners(int levelsLater = 0) {
  std::vector<const CHero*> resting;
  for (int partner = 1; partner <= tables().heroBaseDataList.partnerCount(); ++partner) {
    const CHero* hero = g_player.GetBag().getHero(partner);
    if (hero && hero->position < 0 && hero->isUnlocked(levelsLater)) resting.push_back(hero);
  }
  return resting;
}

bool isForLead(const CEquip& piece) {
  const CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead && isWorthWearing(*lead, piece);
}

}  // namespace

size_t equipmentCapacity() {
  constexpr int kFirst = 50;
  return static_cast<size_t>(kFirst + kCapacityPerExpansion * std::max<int>(g_player.bagExpansions, 0));
}

size_t freeEquipmentCapacity() {
  const size_t places = equipmentCapacity();
  return places - std::min(places, g_player.GetObjects(EType::Equip).size());
}

bool isForRace(const CEquip& piece, uint16_t race) {
  constexpr uint16_t kAnyRace = 4;
  return piece.GetRaceLimit() == kAnyRace || piece.GetRaceLimit() == race;
}

bool canWear(const CHero& hero, const CEquip& piece) {
  constexpr uint8_t kKindsOfPartners = 4;
  const bool hasPlace = hero.isLead() || piece.GetEquipType() <= kKindsOfPartners;
  return !piece.GetOwner() && hasPlace && isForRace(piece, hero.GetRace());
}

bool isUpgradeForLineup(const CEquip& piece) {
  std::vector<const CHero*> fighters;
  for (size_t place = 0; place < kLineupSlots; ++place) {
    if (const CHero* hero = g_player.GetHeroFromDisplayList(place)) fighters.push_back(hero);
  }
  return isWantedBy(fighters, piece, [](const CEquip&) { return true; });
}

bool isUpgradeForReserve(const CEquip& piece) {
  constexpr int kEnhancement = 5;
  const auto counts = [](const CEquip& one) { return one.enhanceLevel >= kEnhancement && !isUpgradeForLineup(one); };
  if (!counts(piece)) return false;
  return isWantedBy(restingPartners(), piece, counts);
}

bool isUpgradeForNextMember(const CEquip& piece) {
  constexpr int kSoon = 3;  // levels
  const auto opensSoon = [](const SBattlePosData& place) {
    return place.level > g_player.level && place.level <= g_player.level + kSoon;
  };
  const bool hasPlace = !g_player.IsLineupFull() || std::ranges::any_of(tables().battlePosData, opensSoon);
  const auto partners = hasPlace ? restingPartners(kSoon) : std::vector<const CHero*>();
  return !partners.empty() && findRecommendedPiece(*partners.front(), piece.GetEquipType()) == &piece;
}

std::vector<const _SEquipSuitData::Bonus*> equipmentSetBonuses(const CHero& hero, const CEquip* instead) {
  std::map<int32_t, int> pieces;  // by suit
  for (uint8_t kind = 1; kind <= CHero::kEquipSlots; ++kind) {
    const CEquip* worn = instead && instead->GetEquipType() == kind ? instead : hero.GetEquip(kind);
    if (worn && worn->GetBase() && worn->GetBase()->suit > 0) ++pieces[worn->GetBase()->suit];
  }
  std::vector<const _SEquipSuitData::Bonus*> bonuses;
  for (const auto& [id, count] : pieces) {
    const _SEquipSuitData* suit = tables().equipSuitData.find(id);
    if (!suit) continue;
    for (const auto& bonus : suit->bonuses) {
      if (bonus.pieces > 0 && bonus.pieces <= count) bonuses.push_back(&bonus);
    }
  }
  return bonuses;
}

const CEquip* findRecommendedPiece(const CHero& hero, uint8_t kind) {
  // The best one first: whether those who fight want a piece takes a look at the whole bag.
  std::multimap<int32_t, const CEquip*, std::greater<>> better;  // by score
  for (const auto& [uid, object] : g_player.GetObjects(EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    if (piece.GetEquipType() == kind && isWorthWearing(hero, piece)) better.emplace(piece.GetScore(), &piece);
  }
  for (const auto& [score, piece] : better) {
    if (hero.position >= 0 || !isUpgradeForLineup(*piece)) return piece;
  }
  return nullptr;
}

std::optional<double> affinityBonus(const SHeroEquipInfo::Combination& combination, const CEquip& piece) {
  const auto* row = piece.GetBase();
  const SBaseProperty* own = row ? row->property(static_cast<size_t>(combination.property)) : nullptr;
  if (!own) return {};
  const double value = own->base / 100.0 + own->growth / 100.0 * piece.enhanceLevel;
  return value * combination.bonus / 100;
}

void UpdateBlink(const CEquip& gained) {
  if (!isForLead(gained)) return;
  const size_t type = gained.GetEquipType();
  if (type < g_equipment.better.size()) g_equipment.better.set(type);
  g_equipment.better.set(0);
}

// It may be sold by now.
bool hasBetterEquip(size_t type) {
  return g_equipment.better[type] && std::ranges::any_of(g_player.GetObjects(EType::Equip), [type](const auto& entry) {
           const auto& piece = static_cast<const CEquip&>(*entry.second);
           return (type == 0 || piece.GetEquipType() == type) && isForLead(piece);
         });
}

void forgetBetterEquip(size_t type) { g_equipment.better.reset(type); }

}  // namespace Halvorn::Data
