#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"
#include "Classes/GameLogic/State/Guild.h"

// Rules of the guild's trade that several screens use.
//
// In the trade, heroes transport goods (*escorts*) or gather herbs (*herb trips*). Both are *trips* to a *map*, from
// which the heroes return after some time. A hero needs a *trade skill* for each of the two: the *escort skill* and the
// *herb skill*. Each trip raises the level of the skill. The player pays for lessons, which raise its quality. The
// quality decides which maps the hero can use.
namespace Halvorn {

namespace Data {
class CHero;
}
struct _SBusinessSkillBase;

// Kind of a trip, and of the trade skill for it.
enum class TradeKind : uint8_t { Escort = 1, Herbs = 2 };
// Returns the number that tables and messages contain for the kind.
constexpr uint8_t numberOf(TradeKind kind) { return static_cast<uint8_t>(kind); }

// An escort, with the heroes who protect it.
using Escort = GameNet::_SCConvoyTeamInfo;

// --- The player's heroes ---

// Returns the last slot of the bag for a partner. The lead hero has slot 0, and the partners have the next ones.
int lastPartnerSlot();

// --- The camp, where escorts begin ---

// Returns whether the guild has a camp. If not, shows a tip.
bool requireCamp();

// Returns whether the camp's level is high enough for escorts on this map.
bool isMapOpenForEscorts(int mapId);

// --- Trade skills ---

// Returns the table row of the skill, or null if the table lacks it.
const _SBusinessSkillBase* findTradeSkill(TradeKind kind);

bool canLearnTradeSkill(const Data::CHero& hero, TradeKind kind);
bool hasLearnedTradeSkill(const Data::CHero& hero, TradeKind kind);

// Returns the quality of a hero's skill: 0 if he hasn't learned it, otherwise 1 to 5.
size_t tradeSkillQuality(const Data::CHero& hero, TradeKind kind);
// Returns the name of this quality, such as "入门".
std::string tradeSkillQualityName(const Data::CHero& hero, TradeKind kind);
// Returns the quality and the name of the escort skill, such as "入门押镖".
std::string escortSkillName(const Data::CHero& hero);

// Returns whether the hero has learned the escort skill. If not, shows a tip.
bool requireEscortSkill(const Data::CHero& hero);
// Returns whether the hero's skill is good enough for the map. If not, shows a tip.
bool requireSkillForMap(const Data::CHero& hero, TradeKind kind, int mapId);

// --- Trips ---

// State of a hero: at home, on a trip, or back from a trip whose rewards the player can collect.
enum class TripStatus { Home, Away, Returned };

// Returns the file name of a map's picture.
std::string mapPicture(int mapId);

// Returns the duration of a trip to the map in seconds, or 0 if the table lacks the map.
int64_t tripDuration(int mapId);
// Returns the seconds until the heroes return from the map. If they are back already, the result is 0 or negative.
int64_t secondsUntilReturn(int mapId, uint32_t elapsedSeconds);

// Returns a duration as a text, such as "1天2小时3分4秒". In contrast to formatDuration, the text also contains
// the seconds. Units whose number is 0 are left out. If the duration isn't positive, returns dashes.
std::string formatTripTime(int64_t seconds);

// --- Escorts ---

// Returns whether the player's own hero leads the escort.
bool isOwnEscort(const Escort& escort);

// Returns whether the escort has arrived and the player can collect the rewards. He can do so only for his own escorts:
// players who helped receive their rewards without a tap.
bool hasRewardsToCollect(const Escort& escort);

// Returns whether the player can have one more escort of his own. The VIP level decides how many he can have at once.
bool canStartAnotherEscort();

// Returns the escort that the hero in this slot of the bag leads or helps to protect, or null if he has none.
Escort* findEscortOfHero(int bagSlot);

// --- Herb trips ---

// Returns the player's *gatherers* in the order of the bag. These are the partners who can learn the herb skill. A
// gatherer who isn't unlocked yet is null.
std::vector<const Data::CHero*> herbGatherers();

// Returns whether the player has an unlocked gatherer.
bool hasHerbGatherer();

// Returns the last state of the hero's trip that the server has sent, or an idle trip if it has sent none.
Data::HerbTrip herbTripOf(uint16_t heroId);
TripStatus herbTripStatus(uint16_t heroId);

// Requests the states of all gatherers' trips from the server.
void requestHerbTrips();

// Returns the hero ids of the gatherers. For a gatherer who isn't unlocked yet, the list contains 1000, which is no
// hero's id. Nobody calls this yet.
std::vector<uint16_t> GetCaiyaoHeroVec();

}  // namespace Halvorn
