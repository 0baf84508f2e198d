/*
 * Answers the trade screens' questions about the camp, trade skills, escorts and herb trips by
 * combining the static tables with the state in g_player, g_united and g_guild. Nothing is cached
 * here, so an answer holds only until that state changes. Whether a trip is over is calculated
 * from the map's duration and the elapsed seconds. The functions that require a camp or skill also
 * show a tip when they refuse, unless the skill is missing from its table.
 */
#include "Classes/UI/Guild/Trade.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;

namespace texts {
constexpr uint32_t days = 417, hours = 418, minutes = 419, seconds = 1129, guildHasNoCamp = 1372, skillTooLow = 1400,
                   cannotLearnSkill = 1401, escortSkill = 1422, tipWithNeededQuality = 2210;
}

}  // namespace

// --- The player's heroes ---

int lastPartnerSlot() { return tables().heroBaseDataList.partnerCount(); }

// --- The camp ---

bool requireCamp() {
  const bool hasCamp = g_united.campLevel >= 1;
  if (!hasCamp) showTip(texts::guildHasNoCamp);
  return hasCamp;
}

// A camp level without a row in the table opens no maps.
bool isMapOpenForEscorts(int mapId) {
  const auto* camp = tables().sociatyConvoyData.GetSociatyConvoyData(g_united.campLevel);
  return camp && std::ranges::count(camp->maps, mapId) > 0;
}

// --- Trade skills ---

const _SBusinessSkillBase* findTradeSkill(TradeKind kind) {
  return tables().businessSkillBaseData.GetBusinessSkillData(numberOf(kind));
}

bool canLearnTradeSkill(const Data::CHero& hero, TradeKind kind) {
  return tables().businessSkillRoleData.CheckRoleHaveSKill(hero.GetID(), numberOf(kind));
}

bool hasLearnedTradeSkill(const Data::CHero& hero, TradeKind kind) { return tradeSkillQuality(hero, kind) > 0; }

// The quality is 0 for a skill that isn't learned, and it is also the index into the skill's
// `qualities`. Callers compare it with the size of that list before they use it.
size_t tradeSkillQuality(const Data::CHero& hero, TradeKind kind) {
  return hero.GetHeroBusinessSkillQuality(numberOf(kind));
}

std::string tradeSkillQualityName(const Data::CHero& hero, TradeKind kind) {
  const auto* skill = findTradeSkill(kind);
  const size_t quality = tradeSkillQuality(hero, kind);
  return skill && quality < skill->qualities.size() ? skill->qualities[quality].name : "";
}

std::string escortSkillName(const Data::CHero& hero) {
  return tradeSkillQualityName(hero, TradeKind::Escort) + GameString(texts::escortSkill);
}

bool requireEscortSkill(const Data::CHero& hero) {
  if (hasLearnedTradeSkill(hero, TradeKind::Escort)) return true;
  if (const auto* skill = findTradeSkill(TradeKind::Escort)) showTip(texts::skillTooLow, skill->name);
  return false;
}

bool requireSkillForMap(const Data::CHero& hero, TradeKind kind, int mapId) {
  const auto* skill = findTradeSkill(kind);
  if (!skill) return false;
  // This check comes before the one for quality, so that a hero who can't learn the skill at all
  // gets a tip of his own.
  if (!canLearnTradeSkill(hero, kind)) {
    showTip(texts::cannotLearnSkill, hero.GetItemName(), skill->name);
    return false;
  }

  const auto allowsMap = [mapId](const _SBusinessSkillBase::Quality& quality) {
    // The cast keeps only 8 bits, so map ids must stay below 256.
    return quality.maps.test(static_cast<uint8_t>(mapId));
  };
  const size_t heroQuality = tradeSkillQuality(hero, kind);
  const bool isSkillGoodEnough = heroQuality < skill->qualities.size() && allowsMap(skill->qualities[heroQuality]);
  if (isSkillGoodEnough) return true;

  // The tip also names the lowest quality that allows the map.
  std::string tip = gameText(texts::skillTooLow, skill->name);
  // The first match is the lowest quality because the list is indexed by quality. If no quality
  // allows the map, the tip stays without this addition.
  const auto neededQuality = std::ranges::find_if(skill->qualities, allowsMap);
  if (neededQuality != skill->qualities.end()) tip = gameText(texts::tipWithNeededQuality, tip, neededQuality->name);
  ShowSystemTips(tip);
  return false;
}

// --- Trips ---

std::string mapPicture(int mapId) { return formatText("texture/picture/escort_btn_%d.png", mapId); }

// An unknown map has the duration 0, so a trip there counts as finished.
int64_t tripDuration(int mapId) {
  const auto* map = tables().businessMapData.GetBusinessMapInfoById(mapId);
  return map ? map->duration : 0;
}

// The calculation is signed and goes below zero once the hero is back: a duration of 3600 with
// 4000 elapsed seconds gives -400.
int64_t secondsUntilReturn(int mapId, uint32_t elapsedSeconds) { return tripDuration(mapId) - elapsedSeconds; }

std::string formatTripTime(int64_t seconds) {
  if (seconds <= 0) return "--------";

  constexpr int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
  const auto countWithUnit = [](int64_t count, uint32_t unit) {
    return count > 0 ? formatText("%d%s", count, GameString(unit)) : std::string();
  };
  // Each remainder removes the larger units, and units with a count of 0 are left out. For
  // example, 93784 seconds become 1 day, 2 hours, 3 minutes and 4 seconds, while 3600 seconds
  // become just 1 hour.
  return countWithUnit(seconds / kDay, texts::days) + countWithUnit(seconds % kDay / kHour, texts::hours) +
         countWithUnit(seconds % kHour / kMinute, texts::minutes) + countWithUnit(seconds % kMinute, texts::seconds);
}

// --- Escorts ---

bool isOwnEscort(const Escort& escort) {
  // The first member is the leader. An escort in which the player merely has a hero in another
  // place isn't his own.
  const auto& leader = escort.members[0];
  return leader.roleId == g_player.roleId;
}

bool hasRewardsToCollect(const Escort& escort) {
  const bool hasArrived = secondsUntilReturn(escort.mapId, escort.elapsed) <= 0;
  return hasArrived && isOwnEscort(escort);
}

bool canStartAnotherEscort() {
  const auto* limits = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
  // Only escorts that the player leads use up his limit, not those he has joined. Without a table
  // row for his VIP level, he can't start one.
  const auto ownEscorts = std::ranges::count_if(g_united.getConvoyTeams(), isOwnEscort);
  return limits && ownEscorts < limits->teams;
}

// Returns null for an empty slot as well as for a hero without an escort. The pointer leads into
// the list in g_united, so don't keep it when that list may change.
Escort* findEscortOfHero(int bagSlot) {
  const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
  if (!hero) return nullptr;

  // An escort contains only the icons of its heroes. Other players can have a hero with the same icon.
  const auto isHero = [hero](const GameNet::_SConvoyMember& member) {
    return member.roleId == g_player.roleId && member.heroIcon == hero->GetIconId();
  };
  for (Escort& escort : g_united.getConvoyTeams()) {
    if (std::ranges::any_of(escort.members, isHero)) return &escort;
  }
  return nullptr;
}

// --- Herb trips ---

std::vector<const Data::CHero*> herbGatherers() {
  constexpr int kFirstPartnerSlot = 1;
  std::vector<const Data::CHero*> gatherers;
  for (int bagSlot = kFirstPartnerSlot; bagSlot <= lastPartnerSlot(); ++bagSlot) {
    const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
    if (!hero || !canLearnTradeSkill(*hero, TradeKind::Herbs)) continue;

    // If several heroes have the same id, only the first one can gather herbs, because the server's messages about
    // skills and trips contain only the id.
    const Data::CHero* firstHeroWithId = g_player.GetHeroById(hero->GetID());
    // A locked hero leaves a null in the list instead of being skipped, so callers must check each
    // entry. Two unlocked heroes with the same id add the same pointer twice.
    const Data::CHero* unlockedGatherer = hero->isUnlocked() ? firstHeroWithId : nullptr;
    gatherers.push_back(unlockedGatherer);
  }
  return gatherers;
}

bool hasHerbGatherer() {
  return std::ranges::any_of(herbGatherers(), [](const Data::CHero* hero) { return hero != nullptr; });
}

Data::HerbTrip herbTripOf(uint16_t heroId) {
  const auto& trips = Data::g_guild.HerbTrips;
  // A lookup with find, unlike one with [], adds no entry for a hero without a trip.
  const auto trip = trips.find(heroId);
  return trip == trips.end() ? Data::HerbTrip{} : trip->second;
}

TripStatus herbTripStatus(uint16_t heroId) {
  const Data::HerbTrip trip = herbTripOf(heroId);
  if (trip.state == Data::HerbTrip::Idle) return TripStatus::Home;
  // The server doesn't report the end of a trip, so the state can still be Gathering when the hero is back.
  const bool isAway = trip.state == Data::HerbTrip::Gathering && secondsUntilReturn(trip.map, trip.elapsed) > 0;
  // With a duration of 3600, the hero is away at 3599 elapsed seconds and has returned at 3600.
  return isAway ? TripStatus::Away : TripStatus::Returned;
}

void requestHerbTrips() {
  for (const Data::CHero* hero : herbGatherers()) {
    // The body is the hero's 8-byte uid, so each hero needs a request of his own.
    if (hero) GameNet::Request(24, HerbRequest::TripState, 8).U64(hero->uid).Send();
  }
}

// The ids have the same order and number as the entries of herbGatherers(), with a placeholder for
// each null, so an index means the same hero in both lists.
std::vector<uint16_t> GetCaiyaoHeroVec() {
  constexpr uint16_t kIdOfLockedHeroes = 1000;
  std::vector<uint16_t> heroIds;
  for (const Data::CHero* hero : herbGatherers()) {
    heroIds.push_back(hero ? hero->GetID() : kIdOfLockedHeroes);
  }
  return heroIds;
}

}  // namespace Halvorn
