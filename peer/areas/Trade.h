#pragma once

#include <array>
#include <string>
#include <vector>

#include "peer/Reports.h"
#include "peer/areas/Guilds.h"

// The guild's trade. Players send heroes on trips: a hero protects an escort, which is a transport of goods, or gathers
// herbs. Each trip leads to a map, and takes the time that this map needs. Players can also rob the escorts of other
// guilds.
namespace peer {

// Kinds of trips. A hero has a separate trade skill for each.
enum class TradeKind : uint8_t { Escort = 1, Herbs = 2 };

// --- What a role stores ---
//
// The structs below contain a hero's uid, because several heroes can have the same id. In files of older servers, and
// in those written by hand, the uid is missing. The server adds it at the role's next login.

// A hero's skill for one kind of trade.
struct TradeSkill {
  uint64_t uid = 0;
  uint16_t hero = 0;  // hero id
  uint8_t kind = 0;   // a TradeKind
  // The player pays for each quality from 1 to 5. It decides to which maps the hero can go. 0 before the hero has
  // learnt the skill.
  uint8_t quality = 0;
  uint8_t level = 0;  // each trip raises it, up to the limit of the quality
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

// A bot's escort that the player has found and can rob.
struct FoundEscort {
  uint32_t id = 0;  // id of the escort, which is also that of the bot
  uint8_t map = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(FoundEscort, id, map)
};

// A role's state in the trade.
struct Trade {
  static constexpr const char* kName = "trade";

  std::vector<TradeSkill> skills;
  std::vector<HerbTrip> herbs;
  int robberies = 3;               // left today
  std::vector<FoundEscort> preys;  // escorts that the player can rob, oldest first
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trade, skills, herbs, robberies, preys)
};

// --- Escorts of all players ---

// A transport of goods, which up to five players or bots protect with a hero each.
struct Escort {
  struct Member {
    uint32_t role = 0;  // role id, or 0 for a free place
    uint16_t hero = 0;  // hero id
    uint64_t uid = 0;   // the hero's uid, or 0 for a bot
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Member, role, hero, uid)

    bool isPlayer() const { return role >= Roles::kFirstId; }
  };

  uint32_t id = 0;  // a bot's escort has the bot's id
  uint8_t map = 0;
  int64_t start = 0;                // milliseconds since 1970
  std::array<Member, 5> members{};  // the owner first

  // When half of the time is over, a robber can attack. This happens at most once.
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

// Returns an escort in the form that several messages contain.
Body escortRecord(const World& world, const Escort& escort);

// Sends the player all escorts that one of his heroes protects.
void sendEscorts(Session& session);

// Returns whether the level of the guild's camp allows escorts to this map.
bool isMapOpen(const World& world, const Guild& guild, uint8_t map);

// --- Trade skills ---

// Returns a hero's trade skill. If he hasn't learnt it yet, its quality is 0. Returns null if he can never learn it, or
// if the role doesn't have the hero any more. The pointer is valid until the next call.
TradeSkill* findTradeSkill(const World& world, Role& role, uint64_t heroUid, TradeKind kind);

// Returns the level that a trade skill will have after another trip. Returns 0 if `skill` is null.
uint8_t levelAfterTrip(const World& world, const TradeSkill* skill);

// --- Trips ---

// Returns whether the hero is on a herb trip or with an escort.
bool isAway(const World& world, const Role& role, uint64_t heroUid);

// Returns whether the hero isn't away, and has learnt the skill well enough for the map.
bool canStartTrip(const World& world, Role& role, uint64_t heroUid, TradeKind kind, uint8_t map);

// Returns how long each trip to a map takes, in milliseconds.
int64_t tripDuration(const World& world, uint8_t map);

// Returns the seconds since a time, which is given in milliseconds since 1970.
uint32_t secondsSince(const World& world, int64_t start);

// Returns what a trip brings. It depends only on the trip's kind and map.
std::vector<Thing> tripEarnings(const World& world, TradeKind kind, uint8_t map);

// Returns a list of rewards in the form that messages about trips contain: the number of rewards, and their records.
Body rewardRecords(const std::vector<Gain>& gains);

}  // namespace peer
