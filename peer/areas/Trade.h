#pragma once

#include <array>
#include <string>
#include <vector>

#include "peer/Reports.h"
#include "peer/areas/Guilds.h"

// The guild's trade: escorts, robberies and herb trips. Heroes learn a trade skill. Then they can make trips, on each
// of which they work on a map for some time.
namespace peer {

enum class TradeKind : uint8_t { Escort = 1, Herbs = 2 };

// --- What a role stores ---
//
// The structs below name a hero by his uid, because several heroes can have the same id. Files of older servers, and
// files written by hand, contain only the id. At the role's next login, the server adds the uid.

// A hero's skill for one kind of trade.
struct TradeSkill {
  uint64_t uid = 0;
  uint16_t hero = 0;    // hero id
  uint8_t kind = 0;     // a TradeKind
  uint8_t quality = 0;  // 1 to 5, or 0 before the hero has learnt the skill; decides which maps are open
  uint8_t level = 0;    // raised by each trip, up to a limit for each quality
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
  uint32_t id = 0;  // of the escort and of the bot
  uint8_t map = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(FoundEscort, id, map)
};

struct Trade {
  static constexpr const char* kName = "trade";

  std::vector<TradeSkill> skills;
  std::vector<HerbTrip> herbs;
  int robberies = 3;               // left today
  std::vector<FoundEscort> preys;  // oldest first
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trade, skills, herbs, robberies, preys)
};

// --- Escorts of all players ---

// A transport of goods, protected by up to five players with a hero each.
struct Escort {
  struct Member {
    uint32_t role = 0;  // role id, or 0 for a free place
    uint16_t hero = 0;  // hero id
    uint64_t uid = 0;   // the hero's uid, or 0 for a bot
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Member, role, hero, uid)

    bool isPlayer() const { return role >= Roles::kFirstId; }
  };

  uint32_t id = 0;  // for a bot's escort, the bot's id
  uint8_t map = 0;
  int64_t start = 0;                // milliseconds since 1970
  std::array<Member, 5> members{};  // the owner first

  // A robber can attack once, at half of the time.
  bool isHalfWay = false;
  uint32_t robber = 0;    // role id, or 0 without an attack
  bool isRobbed = false;  // whether the robber has won
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Escort, id, map, start, members, isHalfWay, robber, isRobbed)

  bool hasMember(uint32_t roleId) const;
};

struct Escorts {
  static constexpr const char* kName = "escorts";

  std::vector<Escort> all;
  uint32_t sent = 0;  // number of escorts that have ever departed
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Escorts, all, sent)
};

// Returns the record of an escort that several messages contain.
Body escortRecord(const World& world, const Escort& escort);

// Sends the player all escorts that one of his heroes protects.
void sendEscorts(Session& session);

// Returns whether the guild's camp is large enough for escorts to this map.
bool isMapOpen(const World& world, const Guild& guild, uint8_t map);

// --- Trade skills ---

// Returns a hero's trade skill, which may not be learnt yet. Returns null if the role doesn't have the hero any more,
// or if he can't learn the skill. The pointer is valid until the next call.
TradeSkill* findTradeSkill(const World& world, Role& role, uint64_t heroUid, TradeKind kind);

// Returns the level that a trade skill has after another trip: one more, up to the limit. Returns 0 for null.
uint8_t levelAfterTrip(const World& world, const TradeSkill* skill);

// --- Trips: the time that a hero works on a map ---

// Returns whether the hero is on a herb trip or with an escort.
bool isAway(const World& world, const Role& role, uint64_t heroUid);

// Returns whether the hero isn't away, and is good enough for the map.
bool canStartTrip(const World& world, Role& role, uint64_t heroUid, TradeKind kind, uint8_t map);

int64_t duration(const World& world, uint8_t map);  // milliseconds
uint32_t secondsSince(const World& world, int64_t start);

// Returns the earnings of a trip, which depend only on its kind and map.
std::vector<Thing> earnings(const World& world, TradeKind kind, uint8_t map);

// Returns the number of rewards and their records, as the messages about trips contain them.
Body rewardRecords(const std::vector<Gain>& gains);

}  // namespace peer
