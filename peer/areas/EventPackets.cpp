// The red packets of the activity centre. They can be grabbed from noon to midnight, once by each player, and what is
// in them depends on the player's level, power or rank.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

constexpr int64_t kDay = 24 * 3600, kOpens = 12 * 3600;  // seconds

enum Type : uint32_t { ByLevel = 1, ByPower = 3, ByPowerRank = 4 };

struct Tier {
  uint32_t lowest, highest;  // 0: no upper end
  Thing thing;               // an item, or ingots: at most so many
  int left;

  bool isFor(uint32_t value) const { return value >= lowest && (highest == 0 || value <= highest); }
};
const std::map<uint32_t, std::vector<Tier>>& tiers() {
  static const std::map<uint32_t, std::vector<Tier>> all = {
      {ByLevel, {{10, 29, item(502, 10), 100}, {30, 49, item(503, 10), 60}, {50, 0, ingots(60), 30}}},
      {ByPower, {{500, 1999, item(501, 5), 100}, {2000, 9999, item(509, 5), 60}, {10000, 0, ingots(80), 30}}},
      {ByPowerRank, {{1, 10, ingots(200), 10}, {11, 100, ingots(100), 90}, {101, 2000, item(1500, 5), 500}}}};
  return all;
}

struct Grab {
  uint32_t role = 0;
  uint32_t amount = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Grab, role, amount)
};

// Of today.
struct EventPackets {
  static constexpr const char* kName = "eventPackets";
  int64_t day = 0;
  bool opened = false;                                // and everybody has been told
  std::map<uint32_t, std::vector<Grab>> grabs;        // by type
  std::map<uint32_t, std::map<uint32_t, int>> taken;  // by type and tier
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(EventPackets, day, opened, grabs, taken)
};

int64_t secondOfDay(const World& world) { return world.localNow() / 1000 % kDay; }

bool areOpen(const World& world) {
  const int64_t dayBegan = world.now() - world.localNow() % (1000 * kDay);
  return world.hasPassed(dayBegan + 1000 * kOpens);
}

EventPackets& today(World& world) {
  EventPackets& packets = world.shared<EventPackets>();
  if (packets.day != world.today()) packets = {.day = world.today()};
  return packets;
}

uint32_t powerRank(const World& world, const Role& role) {
  const int own = combatPower(world, role);
  return 1 + static_cast<uint32_t>(std::ranges::count_if(
                 world.players(), [&](const Role* other) { return combatPower(world, *other) > own; }));
}
uint32_t valueOf(const World& world, const Role& role, uint32_t type) {
  if (type == ByLevel) return role.level;
  return type == ByPower ? static_cast<uint32_t>(combatPower(world, role)) : powerRank(world, role);
}

int leftOf(World& world, uint32_t type, uint32_t tier) {
  return std::max(0, tiers().at(type)[tier].left - today(world).taken[type][tier]);
}
const Grab* grabOf(World& world, uint32_t type, uint32_t role) {
  const auto& grabs = today(world).grabs[type];
  const auto found = std::ranges::find(grabs, role, &Grab::role);
  return found == grabs.end() ? nullptr : &*found;
}

uint32_t amountIn(World& world, const Tier& tier) {
  const auto most = static_cast<int>(tier.thing.count);
  return static_cast<uint32_t>(world.random.between((most + 1) / 2, most));
}

void take(World& world, uint32_t type, uint32_t tier, const Grab& grab) {
  today(world).grabs[type].push_back(grab);
  ++today(world).taken[type][tier];
}

void tellLeft(Session& session, uint32_t type, uint32_t tier) {
  const auto left = static_cast<uint32_t>(leftOf(session.world, type, tier));
  session.send(18, 6, Body().u32(type).u32(tier + 1).u32(left));
}

void sendPackets(Session& session) {
  World& world = session.world;
  const auto now = secondOfDay(world);
  const auto until = [&](int64_t second) { return static_cast<uint32_t>(std::max<int64_t>(0, second - now)); };
  for (const auto& [type, rows] : tiers()) {
    const uint32_t value = valueOf(world, *session.role, type);
    Body body;
    body.u32(type).u8(grabOf(world, type, session.role->id) != nullptr).u32(value).u32(value).u8(0);
    body.u32(0).u32(until(kDay)).u32(until(kOpens)).u32(until(kDay)).u32(static_cast<uint32_t>(rows.size()));
    for (uint32_t tier = 0; tier < rows.size(); ++tier) {
      const bool isItem = rows[tier].thing.kind == Thing::Item;
      body.u32(tier + 1).u32(rows[tier].lowest).u32(rows[tier].highest).u8(isItem).u16(rows[tier].thing.id).zeros(10);
      body.u32(static_cast<uint32_t>(leftOf(world, type, tier)));
    }
    session.send(18, 1, body);
  }
}

// They follow the player's level and strength, by which the client finds out what he may grab.
void sendValues(Session& session) {
  for (const auto& [type, rows] : tiers()) {
    const uint32_t value = valueOf(session.world, *session.role, type);
    session.send(18, 7, Body().u32(type).u32(value).u32(value));
  }
}

Body record(World& world, const Role& player, uint32_t type) {
  const Grab* grab = grabOf(world, type, player.id);
  const uint32_t amount = grab ? grab->amount : 0;
  return Body().u32(player.id).u32(valueOf(world, player, type)).u32(amount).zeros(8).text(player.name, 24);
}

void sendRanking(Session& session, uint8_t sub, uint32_t type) {
  constexpr size_t kListed = 10;
  World& world = session.world;
  if (!tiers().contains(type)) return session.refuse(Refusal::NotPossible);
  sendValues(session);
  std::vector<const Role*> players;
  if (sub == 5) {
    auto grabs = today(world).grabs[type];
    std::ranges::sort(grabs, std::greater(), &Grab::amount);
    for (const Grab& grab : grabs) {
      if (const Role* player = world.player(grab.role)) players.push_back(player);
    }
  } else {
    std::vector<std::pair<int, const Role*>> all;
    for (const Role* player : world.players()) {
      all.emplace_back(type == ByLevel ? player->level : combatPower(world, *player), player);
    }
    std::ranges::stable_sort(all, std::greater(), &std::pair<int, const Role*>::first);
    for (const auto& [value, player] : all) {
      players.push_back(player);
    }
  }
  players.resize(std::min(players.size(), kListed));
  Body body;
  body.u32(type).raw(record(world, *session.role, type).bytes()).u8(static_cast<uint8_t>(players.size()));
  for (const Role* player : players) {
    body.raw(record(world, *player, type).bytes());
  }
  session.send(18, sub, body);
}

void grab(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t type = request.u32(), tier = request.u32() - 1;
  if (!tiers().contains(type) || tier >= tiers().at(type).size()) return session.refuse(Refusal::NotPossible);
  const Tier& row = tiers().at(type)[tier];
  Thing thing = row.thing;
  thing.count = amountIn(world, row);

  Transaction transaction(session);
  transaction.require(areOpen(world), Refusal::NotOpen);
  transaction.require(row.isFor(valueOf(world, role, type)), Refusal::NotPossible);
  transaction.require(!grabOf(world, type, role.id), Refusal::DoneForToday);
  transaction.require(leftOf(world, type, tier) > 0, Refusal::OthersWereFaster).addReward(thing);
  if (!transaction.commit()) return;
  take(world, type, tier, {role.id, thing.count});
  transaction.sendChanges();
  const auto left = static_cast<uint32_t>(leftOf(world, type, tier));
  session.send(18, 2, Body().u32(type).u32(tier + 1).u32(thing.count).u32(left));
  for (const auto& [id, other] : world.activeSessions) {
    if (other != &session) tellLeft(*other, type, tier);
  }
}

// Some who are made up are quick.
void grabAsStrangers(World& world, uint32_t type) {
  constexpr int kQuick = 6;
  const std::vector<Tier>& rows = tiers().at(type);
  for (int i = 0; i < kQuick; ++i) {
    const Role* player = world.player(static_cast<uint32_t>(world.random.between(1, Bots::kLast)));
    const uint32_t value = valueOf(world, *player, type);
    const auto row = std::ranges::find_if(rows, [&](const Tier& tier) { return tier.isFor(value); });
    if (row == rows.end() || grabOf(world, type, player->id)) continue;
    take(world, type, static_cast<uint32_t>(row - rows.begin()), {player->id, amountIn(world, *row)});
  }
}

void open(World& world) {
  EventPackets& packets = today(world);
  if (packets.opened || secondOfDay(world) < kOpens) return;
  packets.opened = true;
  for (const auto& [type, rows] : tiers()) {
    grabAsStrangers(world, type);
    for (const auto& [id, session] : world.activeSessions) {
      session->send(18, 3, Body().u32(type).u32(1));
      for (uint32_t tier = 0; tier < rows.size(); ++tier) {
        tellLeft(*session, type, tier);
      }
    }
  }
}

const AddArea eventPackets({
    .requestHandlers = {{18, 2, grab},
                        {18, 4, [](Session& session, Reader& request) { sendRanking(session, 4, request.u32()); }},
                        {18, 5, [](Session& session, Reader& request) { sendRanking(session, 5, request.u32()); }}},
    .onLogin = sendPackets,
    .sendNewDay = sendPackets,
    .onLevelUp = sendValues,
    .everySecond = open,
});

}  // namespace
}  // namespace peer
