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

// States of a hero by how urgent it is that the player opens his escort popup. The most urgent state comes last.
enum EscortUrgency { NoHero, HelpsOtherPlayer, SkillNotLearned, CanStart, OwnEscortUnderway, OwnEscortArrived };

EscortUrgency escortUrgency(int bagSlot) {
  const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
  if (!hero) return NoHero;
  const Escort* escort = findEscortOfHero(bagSlot);
  if (!escort) return hasLearnedTradeSkill(*hero, TradeKind::Escort) ? CanStart : SkillNotLearned;
  if (!isOwnEscort(*escort)) return HelpsOtherPlayer;
  return hasRewardsToCollect(*escort) ? OwnEscortArrived : OwnEscortUnderway;
}

// Returns whether the player's VIP level allows this number of escorts at the same time. If not, shows a tip.
bool requireVipLevelForEscorts(int escortCount) {
  const auto* limits = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
  const bool isAllowed = limits && limits->teams >= escortCount;
  if (!isAllowed) showTip(texts::vipLevelTooLow);
  return isAllowed;
}

// Opens the escort of a hero. If he has none, opens the popup in which he can start one. This has two conditions: the
// guild has a camp, and the player's VIP level allows `allowedEscorts` escorts at the same time.
void openEscortPopup(int bagSlot, int allowedEscorts) {
  const bool hasEscort = findEscortOfHero(bagSlot) != nullptr;
  if (!hasEscort) {
    if (!requireCamp()) return;
    if (!requireVipLevelForEscorts(allowedEscorts)) return;
  }
  openPopup<CGHBusinessDefenseLayer>(bagSlot);
}

// --- Herb trips ---

// States of a hero by how urgent it is that the player opens his herb trip. The most urgent state comes last.
enum HerbUrgency { HeroLocked, HeroAway, HerbSkillNotLearned, CanSetOut, HeroReturned };

HerbUrgency herbUrgency(const Data::CHero* hero) {
  if (!hero) return HeroLocked;
  const TripStatus status = herbTripStatus(hero->GetID());
  if (status == TripStatus::Away) return HeroAway;
  if (status == TripStatus::Returned) return HeroReturned;
  return hasLearnedTradeSkill(*hero, TradeKind::Herbs) ? CanSetOut : HerbSkillNotLearned;
}

// Returns null if no gatherer is unlocked.
const Data::CHero* findFirstUnlocked(const std::vector<const Data::CHero*>& gatherers) {
  for (const Data::CHero* gatherer : gatherers) {
    if (gatherer) return gatherer;
  }
  return nullptr;
}

}  // namespace

void openTradeMain() { openPopup<CGHBusinessMainLayer>(); }

void openTradeSkills() { openPopup<CGHBusinessSkillLayer>(); }

void openRobbery() {
  if (requireCamp()) openPopup<CGHBusinessAttackLayer>();
}

void openMostUrgentEscort() {
  constexpr int kAllowedEscorts = 1;  // for any hero, in contrast to openEscort
  const auto bagSlots = std::views::iota(0, lastPartnerSlot() + 1);
  const int mostUrgentSlot = std::ranges::max(bagSlots, {}, escortUrgency);
  openEscortPopup(mostUrgentSlot, kAllowedEscorts);
}

void openEscort(int bagSlot) {
  // The hero in slot 0 needs a VIP level that allows one escort at the same time, the next hero two escorts, and so on.
  const int allowedEscorts = bagSlot + 1;
  openEscortPopup(bagSlot, allowedEscorts);
}

bool openMostUrgentHerbTrip() {
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  const auto mostUrgent = std::ranges::max_element(gatherers, {}, herbUrgency);
  const auto gathererIndex = static_cast<size_t>(mostUrgent - gatherers.begin());
  return openHerbTrip(gathererIndex);
}

bool openHerbTrip(size_t gathererIndex) {
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  const Data::CHero* hero = gathererIndex < gatherers.size() ? gatherers[gathererIndex] : nullptr;
  if (!hero) hero = findFirstUnlocked(gatherers);
  if (!hero) {
    showTip(texts::noHeroCanGatherHerbs);
    return false;
  }
  openPopup<CGHBusinessCaiyaoLayer>(hero->uid);
  return true;
}

}  // namespace Halvorn
