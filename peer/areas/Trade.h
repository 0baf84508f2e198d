#pragma once

#include <array>
#include <string>
#include <vector>

#include "peer/Reports.h"
#include "peer/areas/Guilds.h"

// The trade of the guilds: what heroes have learnt for it, and where they are.
namespace peer {

enum class TradeKind : uint8_t { Escort = 1, Herbs = 2 };

// A hero is known by his uid: others can have his id, too. Files from before, and those written by hand, have only the
// id; with the next login the uid is there.
struct TradeSkill {
  uint64_t uid = 0;
  uint16_t hero = 0;
  uint8_t kind = 0;
  uint8_t quality = 0;  // 0: not learnt
  uint8_t level = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(TradeSkill, uid, hero, kind, quality, level)
};

struct HerbTrip {
  uint64_t uid = 0;
  uint16_t hero = 0;
  uint8_t map = 0;
  int64_t start = 0;  // milliseconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(HerbTrip, uid, hero, map, start)
};

struct Prey {
  uint32_t id = 0;
  uint8_t map = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Prey, id, map)
};

struct Trade {
  static constexpr const char* kName = "trade";
  std::vector<TradeSkill> skills;
  std::vector<HerbTrip> herbs;
  int robberies = 3;        // left today
  std::vector<Prey> preys;  // the escorts that the last searches have found
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trade, skills, herbs, robberies, preys)
};

struct Escort {
  struct Member {
    uint32_t role = 0;  // 0: the place is free
    uint16_t hero = 0;  // what others see of him
    uint64_t uid = 0;
    NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Member, role, hero, uid)
  };

  uint32_t id = 0;
  uint8_t map = 0;
  int64_t start = 0;
  std::array<Member, 5> members{};  // the first leads, and the escort is his
  bool isHalfWay = false;
  uint32_t robber = 0;    // whom it met there
  bool isRobbed = false;  // by him
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Escort, id, map, start, members, isHalfWay, robber, isRobbed)

  bool has(uint32_t role) const;
};

struct Escorts {
  static constexpr const char* kName = "escorts";
  std::vector<Escort> all;
  uint32_t sent = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Escorts, all, sent)
};

Body record(const World& world, const Escort& escort);
void sendEscorts(Session& session);  // the player's own, and those that he helps
// Whether the guild's camp is large enough for escorts to go there.
bool isOpen(const World& world, const Guild& guild, uint8_t map);

// None for a hero who cannot learn it, or whom the role does not have: who is on the road can have been sold.
TradeSkill* tradeSkill(const World& world, Role& role, uint64_t hero, TradeKind kind);
// After a trip: one more, as far as his quality goes. 0 without a skill.
uint8_t nextLevel(const World& world, const TradeSkill* skill);

// On the road, be it for herbs or with an escort.
bool isAway(const World& world, const Role& role, uint64_t hero);
// Whether the hero is free, and good enough for that map.
bool mayWork(const World& world, Role& role, uint64_t hero, TradeKind kind, uint8_t map);

// Milliseconds that a trip to that map takes.
int64_t duration(const World& world, uint8_t map);
uint32_t secondsSince(const World& world, int64_t start);
// What a trip brings. Each of its moments is the same every time it is asked for.
std::vector<Thing> earnings(const World& world, TradeKind kind, uint8_t map);
Body rewards(const std::vector<Gain>& gains);  // their number and records

}  // namespace peer
