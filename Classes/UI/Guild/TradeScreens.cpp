#include "Classes/UI/Guild/TradeScreens.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Guild/GHBusinessAttackLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GHBusinessMainLayer.h"
#include "Classes/UI/Guild/GHBusinessSkillLayer.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t vipLevelTooLow = 1098, noHeroCanGatherHerbs = 1368;
}

// --- Escorts ---

// How urgently the player should open the escort popup of a hero, in ascending order.
enum EscortUrgency { NoHero, HelpsOtherPlayer, SkillNotLearned, CanStart, OwnEscortUnderway, OwnEscortArrived };

EscortUrgency escortUrgency(int slot) {
  const Data::CHero* hero = g_player.GetBag().getHero(slot);
  if (!hero) return NoHero;
  const Escort* escort = escortOf(slot);
  if (!escort) return tradeSkillQuality(*hero, TradeKind::Escort) > 0 ? CanStart : SkillNotLearned;
  if (!isOwnEscort(*escort)) return HelpsOtherPlayer;
  return hasArrived(*escort) ? OwnEscortArrived : OwnEscortUnderway;
}

// Returns whether the player's VIP level allows this number of escorts at once. If not, shows a tip.
bool requireVipLevelForEscorts(int count) {
  const auto* limits = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
  const bool isAllowed = limits && limits->teams >= count;
  if (!isAllowed) showTip(texts::vipLevelTooLow);
  return isAllowed;
}

// Opens the escort popup of a hero. For a new escort, the guild needs a camp, and the player a VIP level that allows
// `neededEscorts` escorts. An existing escort always opens, even if the player no longer fulfils these conditions.
void openEscortPopup(int slot, int neededEscorts) {
  const bool hasEscort = escortOf(slot) != nullptr;
  if (!hasEscort) {
    if (!requireCamp()) return;
    if (!requireVipLevelForEscorts(neededEscorts)) return;
  }
  openPopup<CGHBusinessDefenseLayer>(slot);
}

// --- Herb trips ---

// How urgently the player should open the herb trip of a hero, in ascending order.
enum HerbUrgency { HeroLocked, HeroAway, HerbSkillNotLearned, CanSetOut, HeroReturned };

HerbUrgency herbUrgency(const Data::CHero* hero) {
  if (!hero) return HeroLocked;
  const TripStatus status = herbTripStatus(hero->GetID());
  if (status == TripStatus::Away) return HeroAway;
  if (status == TripStatus::Returned) return HeroReturned;
  return tradeSkillQuality(*hero, TradeKind::Herbs) > 0 ? CanSetOut : HerbSkillNotLearned;
}

}  // namespace

void openTradeMain() { openPopup<CGHBusinessMainLayer>(); }

void openTradeSkills() { openPopup<CGHBusinessSkillLayer>(); }

void openRobbery() {
  if (requireCamp()) openPopup<CGHBusinessAttackLayer>();
}

void openEscort() {
  const int lastPartnerSlot = tables().heroBaseDataList.partnerCount();
  const auto slots = std::views::iota(0, lastPartnerSlot + 1);  // the lead hero has slot 0
  const int mostUrgentSlot = std::ranges::max(slots, {}, escortUrgency);
  constexpr int kNeededEscorts = 1;
  openEscortPopup(mostUrgentSlot, kNeededEscorts);
}

void openEscort(int slot) {
  // With each further escort that the VIP level allows, one more hero becomes available.
  const int neededEscorts = slot + 1;
  openEscortPopup(slot, neededEscorts);
}

bool openMostUrgentHerbTrip() {
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  const auto mostUrgent = std::ranges::max_element(gatherers, {}, herbUrgency);
  return openHerbs(static_cast<size_t>(mostUrgent - gatherers.begin()));
}

bool openHerbs(size_t gatherer) {
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  const Data::CHero* hero = gatherer < gatherers.size() ? gatherers[gatherer] : nullptr;
  if (!hero) {
    const auto isUnlocked = [](const Data::CHero* other) { return other != nullptr; };
    const auto firstUnlocked = std::ranges::find_if(gatherers, isUnlocked);
    if (firstUnlocked != gatherers.end()) hero = *firstUnlocked;
  }
  if (!hero) {
    showTip(texts::noHeroCanGatherHerbs);
    return false;
  }
  openPopup<CGHBusinessCaiyaoLayer>(hero->uid);
  return true;
}

}  // namespace Halvorn
