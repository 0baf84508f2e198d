#pragma once

#include <array>
#include <string>
#include <vector>

#include "peer/Reports.h"
#include "peer/areas/Guilds.h"

// The guild's trade. Players send their heroes on *trips*: a hero gathers herbs, or he takes part in an *escort*, which
// is a transport of goods that several heroes protect. Each trip leads to a map, which decides how long it takes.
// Players can also rob the escorts of other guilds.
namespace peer {

// Kinds of trips. A hero has a separate trade skill for each.
enum class TradeKind : uint8_t { Escort = 1, Herbs = 2 };

// --- What a role stores ---
//
// TradeSkill, HerbTrip and Escort::Member identify a hero by his uid, because several heroes can have the same id. In
// files of older servers, and in those written by hand, the uid is missing. The server adds it at the role's next
// login.

// A hero's skill for one kind of trade.
struct TradeSkill {
  uint64_t uid = 0;
  uint16_t hero = 0;  // hero id
  uint8_t kind = 0;   // a TradeKind
  // 1 to 5, or 0 before the hero has learnt the skill. The player pays for each increase. The quality decides to which
  // maps the hero can go.
  uint8_t quality = 0;
  // Each trip raises the level by one, up to a limit that depends on the quality.
  uint8_t level = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(TradeSkill, uid, hero, kind, quality, level)
};

// A hero's absence to gather herbs.
struct HerbTrip {
  uint64_t uid = 0;
  uint16_t hero = 0;  // hero id
  uint8_t map = 0;
  int64_t start = 0;  // milliseconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(HerbTrip, uid, hero, map, start)
};

// A bot's escort that the player has found and can rob. Escorts::all doesn't contain it.
struct FoundEscort {
  uint32_t id = 0;  // the bot's role id
  uint8_t map = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(FoundEscort, id, map)
};

constexpr int kRobberiesPerDay = 3;

// A role's state in the trade.
struct Trade {
  static constexpr const char* kName = "trade";

  std::vector<TradeSkill> skills;
  std::vector<HerbTrip> herbs;
  int robberies = kRobberiesPerDay;  // left today
  std::vector<FoundEscort> preys;    // escorts that the player can rob, the oldest first
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trade, skills, herbs, robberies, preys)
};

// --- Escorts of all players ---

// A transport of goods. Its owner and up to four helpers protect it with a hero each. Any of them can be a bot.
struct Escort {
  struct Member {
    uint32_t role = 0;  // role id, or 0 for a free slot
    uint16_t hero = 0;  // hero id
    uint64_t uid = 0;   // the hero's uid, or 0 for a bot
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Member, role, hero, uid)

    bool isPlayer() const { return role >= Roles::kFirstId; }
  };

  uint32_t id = 0;  // a bot's escort has the bot's id
  uint8_t map = 0;
  int64_t start = 0;                // milliseconds since 1970
  std::array<Member, 5> members{};  // the owner first

  // A robber can attack the escort once, when half of its time is over.
  bool isHalfWay = false;  // whether half of the time is over
  uint32_t robber = 0;     // role id of the robber, or 0 without an attack
  bool isRobbed = false;   // whether the robber has won
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Escort, id, map, start, members, isHalfWay, robber, isRobbed)

  bool hasMember(uint32_t roleId) const;
};

// All escorts of the server.
struct Escorts {
  static constexpr const char* kName = "escorts";

  std::vector<Escort> all;
  uint32_t sent = 0;  // number of escorts that have ever departed
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Escorts, all, sent)
};

// Returns the record of an escort, as several messages contain it.
Body escortRecord(const World& world, const Escort& escort);

// Sends the player all escorts in which one of his heroes takes part.
void sendEscorts(Session& session);

// Returns whether the level of the guild's camp allows escorts to this map.
bool isMapOpen(const World& world, const Guild& guild, uint8_t map);

// --- Trade skills ---

// Returns a hero's trade skill. If he hasn't learnt it yet, first adds it with the quality 0, so pointers from earlier
// calls become invalid. Returns null if he can never learn it, or if the role doesn't have the hero any more.
TradeSkill* findOrAddTradeSkill(const World& world, Role& role, uint64_t heroUid, TradeKind kind);

// Returns the level that a trade skill will have after another trip. Returns 0 if `skill` is null.
uint8_t levelAfterTrip(const World& world, const TradeSkill* skill);

// --- Trips ---

// Returns whether the hero is on a herb trip or with an escort.
bool isAway(const World& world, const Role& role, uint64_t heroUid);

// Returns whether the hero can start a trip to the map: he isn't away, and the quality of his trade skill is
// sufficient.
bool canStartTrip(const World& world, Role& role, uint64_t heroUid, TradeKind kind, uint8_t map);

// Returns the duration of all trips to a map, in milliseconds.
int64_t tripDuration(const World& world, uint8_t map);

// Returns the seconds since a moment. The moment is in milliseconds since 1970.
uint32_t secondsSince(const World& world, int64_t moment);

// Returns the rewards for a trip. They depend only on its kind and map.
std::vector<Thing> tripEarnings(const World& world, TradeKind kind, uint8_t map);

// Returns the number of rewards and their records, as messages about trips contain them.
Body rewardRecords(const std::vector<Gain>& gains);

}  // namespace peer
