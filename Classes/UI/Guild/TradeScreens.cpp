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

// Returns whether the player's VIP level allows him to have this number of escorts at once. If not, shows a tip.
bool requireVipLevelForEscorts(int escortCount) {
  const auto* limits = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
  const bool isAllowed = limits && limits->teams >= escortCount;
  if (!isAllowed) showTip(texts::vipLevelTooLow);
  return isAllowed;
}

// Opens the escort of a hero. If he has none, opens the popup in which the player can start one with him. For this, the
// guild needs a camp, and the player needs a VIP level with which he can have `requiredEscortLimit` escorts at once.
void openEscortPopup(int bagSlot, int requiredEscortLimit) {
  const bool hasEscort = findEscortOfHero(bagSlot) != nullptr;
  if (!hasEscort) {
    if (!requireCamp()) return;
    if (!requireVipLevelForEscorts(requiredEscortLimit)) return;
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
  // A VIP level that allows one escort is enough here, whichever hero is the most urgent. openEscort requires more.
  constexpr int kRequiredEscortLimit = 1;
  const auto bagSlots = std::views::iota(0, lastPartnerSlot() + 1);
  const int mostUrgentSlot = std::ranges::max(bagSlots, {}, escortUrgency);
  openEscortPopup(mostUrgentSlot, kRequiredEscortLimit);
}

void openEscort(int bagSlot) {
  // The hero in slot 0 can start an escort if the VIP level allows one escort, the next hero if it allows two escorts
  // at once, and so on.
  const int requiredEscortLimit = bagSlot + 1;
  openEscortPopup(bagSlot, requiredEscortLimit);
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
  // A gatherer who isn't unlocked yet is null.
  if (!hero) hero = findFirstUnlocked(gatherers);
  if (!hero) {
    showTip(texts::noHeroCanGatherHerbs);
    return false;
  }
  openPopup<CGHBusinessCaiyaoLayer>(hero->uid);
  return true;
}

}  // namespace Halvorn
