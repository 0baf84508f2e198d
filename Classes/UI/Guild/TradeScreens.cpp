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

// Reasons to open the escort popup of a certain hero, the most urgent one last.
enum EscortUrgency { NoHero, HelpsOtherPlayer, SkillNotLearned, CanStart, OwnEscortUnderway, OwnEscortArrived };

EscortUrgency escortUrgency(int slot) {
  const Data::CHero* hero = g_player.GetBag().getHero(slot);
  if (!hero) return NoHero;
  const Escort* escort = findEscortOfHero(slot);
  if (!escort) return hasLearnedTradeSkill(*hero, TradeKind::Escort) ? CanStart : SkillNotLearned;
  if (!isOwnEscort(*escort)) return HelpsOtherPlayer;
  return hasRewardsToCollect(*escort) ? OwnEscortArrived : OwnEscortUnderway;
}

// Returns whether the player's VIP level allows this number of escorts at once. If not, shows a tip.
bool requireVipLevelForEscorts(int count) {
  const auto* limits = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
  const bool isAllowed = limits && limits->teams >= count;
  if (!isAllowed) showTip(texts::vipLevelTooLow);
  return isAllowed;
}

// Opens the escort popup of a hero. If he has no escort, the guild needs a camp, and the player a VIP level that allows
// `neededEscorts` escorts at once. An existing escort opens in any case.
void openEscortPopup(int slot, int neededEscorts) {
  const bool hasEscort = findEscortOfHero(slot) != nullptr;
  if (!hasEscort) {
    if (!requireCamp()) return;
    if (!requireVipLevelForEscorts(neededEscorts)) return;
  }
  openPopup<CGHBusinessDefenseLayer>(slot);
}

// --- Herb trips ---

// Reasons to open the herb trip of a certain hero, the most urgent one last.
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
  constexpr int kNeededEscorts = 1;
  const auto slots = std::views::iota(0, lastPartnerSlot() + 1);
  const int mostUrgentSlot = std::ranges::max(slots, {}, escortUrgency);
  openEscortPopup(mostUrgentSlot, kNeededEscorts);
}

void openEscort(int slot) {
  // For the hero in slot 0, the VIP level must allow one escort at once, for the next hero two escorts, and so on.
  const int neededEscorts = slot + 1;
  openEscortPopup(slot, neededEscorts);
}

bool openMostUrgentHerbTrip() {
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  const auto mostUrgent = std::ranges::max_element(gatherers, {}, herbUrgency);
  return openHerbTrip(static_cast<size_t>(mostUrgent - gatherers.begin()));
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
