// The red packets of the activity centre.
//
// A red packet is a gift of which many players grab a share. There are three new ones each day. They open at noon and
// close at midnight. Each player can grab one share of each.
//
// Each red packet has *tiers*, which are groups of players with different rewards. In one red packet, the player's
// level decides to which tier he belongs, in another one his combat power, and in the third one his rank in combat
// power. Each tier has a limited number of shares, and some bots grab shares at once. So a player who is late may get
// nothing.
#include <algorithm>
#include <functional>
#include <map>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 18. A reply has the sub id of its request.
enum RedPacketMessage : uint8_t {
  RedPacketState = 1,
  GrabShare = 2,
  RedPacketOpened = 3,
  RankingBeforeOpening = 4,
  RankingOfShares = 5,
  SharesLeft = 6,
  DecidingValue = 7,
};

constexpr int64_t kSecondsPerDay = 24 * 3600;
constexpr int64_t kOpeningTime = 12 * 3600;  // seconds since midnight

// --- Red packets and their tiers ---

// Ids of the red packets. Each name says which value decides the player's tier. Clients know three more red packets,
// which this server doesn't have: 2 for the rank by level, 5 for recharged ingots, and 6 for the rank by recharged
// ingots.
enum PacketId : uint32_t { ByLevel = 1, ByPower = 3, ByPowerRank = 4 };

// A group of players who get the same reward from a red packet.
struct Tier {
  static constexpr uint32_t kNoLimit = 0;

  // Range of the levels, combat powers or ranks that belong to the tier. `highest` can be kNoLimit.
  uint32_t lowest;
  uint32_t highest;

  // The largest share: a number of items or ingots. The smallest one is half as large.
  Thing largestShare;
  int shareCount;

  bool includes(uint32_t value) const { return value >= lowest && (highest == kNoLimit || value <= highest); }
};

// Returns the tiers of each red packet, by packet id.
const std::map<uint32_t, std::vector<Tier>>& allTiers() {
  // The columns are the lowest and the highest value, the largest share, and the number of shares.
  static const std::map<uint32_t, std::vector<Tier>> tiers = {
      {ByLevel,
       {
           {10, 29, item(502, 10), 100},
           {30, 49, item(503, 10), 60},
           {50, Tier::kNoLimit, ingots(60), 30},
       }},
      {ByPower,
       {
           {500, 1999, item(501, 5), 100},
           {2000, 9999, item(509, 5), 60},
           {10000, Tier::kNoLimit, ingots(80), 30},
       }},
      {ByPowerRank,
       {
           {1, 10, ingots(200), 10},
           {11, 100, ingots(100), 90},
           {101, 2000, item(1500, 5), 500},
       }},
  };
  return tiers;
}

// Returns the id that a tier has in messages.
uint32_t tierId(uint32_t tierIndex) { return tierIndex + 1; }

// Returns the tier with this id, or null if the red packet or the tier doesn't exist.
const Tier* findTier(uint32_t packetId, uint32_t id) {
  const auto packet = allTiers().find(packetId);
  if (packet == allTiers().end()) return nullptr;
  const std::vector<Tier>& tiers = packet->second;
  const bool hasTier = id >= 1 && id <= tiers.size();
  return hasTier ? &tiers[id - 1] : nullptr;
}

// --- State ---

// A share that a player has grabbed.
struct Share {
  uint32_t role = 0;    // role id
  uint32_t amount = 0;  // items or ingots
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Share, role, amount)
};

// The red packets of one day. All roles share this state.
struct EventPackets {
  static constexpr const char* kName = "eventPackets";

  int64_t day = 0;      // days since 1970
  bool opened = false;  // openRedPacketsIfDue() has opened them

  // The grabbed shares, by packet id.
  std::map<uint32_t, std::vector<Share>> grabs;
  // The number of grabbed shares in each tier, by packet id and index of the tier.
  std::map<uint32_t, std::map<uint32_t, int>> taken;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(EventPackets, day, opened, grabs, taken)
};

// Returns today's red packets. The first call on a new day replaces those of the day before.
EventPackets& packetsOfToday(World& world) {
  EventPackets& packets = world.shared<EventPackets>();
  if (packets.day != world.today()) packets = {.day = world.today()};
  return packets;
}

uint32_t sharesLeft(World& world, uint32_t packetId, uint32_t tierIndex) {
  const int allShares = allTiers().at(packetId)[tierIndex].shareCount;
  const int grabbedShares = packetsOfToday(world).taken[packetId][tierIndex];
  return static_cast<uint32_t>(std::max(0, allShares - grabbedShares));
}

// Returns the share that a player has grabbed of a red packet, or null.
const Share* findShare(World& world, uint32_t packetId, uint32_t roleId) {
  const std::vector<Share>& shares = packetsOfToday(world).grabs[packetId];
  const auto share = std::ranges::find(shares, roleId, &Share::role);
  return share == shares.end() ? nullptr : &*share;
}

void storeShare(World& world, uint32_t packetId, uint32_t tierIndex, const Share& share) {
  EventPackets& packets = packetsOfToday(world);
  packets.grabs[packetId].push_back(share);
  ++packets.taken[packetId][tierIndex];
}

// Returns a random number of items or ingots for a new share.
uint32_t randomAmount(World& world, const Tier& tier) {
  const auto largest = static_cast<int>(tier.largestShare.count);
  const int smallest = (largest + 1) / 2;
  return static_cast<uint32_t>(world.random.between(smallest, largest));
}

// --- The values that decide the players' tiers ---

uint32_t powerRank(const World& world, const Role& role) {
  const int ownPower = combatPower(world, role);
  const auto isStronger = [&](const Role* player) { return combatPower(world, *player) > ownPower; };
  return 1 + static_cast<uint32_t>(std::ranges::count_if(world.players(), isStronger));
}

// Returns the player's level, combat power or rank, whichever decides his tier of this red packet.
uint32_t decidingValue(const World& world, const Role& player, uint32_t packetId) {
  switch (packetId) {
    case ByLevel:
      return player.level;
    case ByPower:
      return static_cast<uint32_t>(combatPower(world, player));
    default:  // ByPowerRank
      return powerRank(world, player);
  }
}

// Returns two fields of a message, which both contain the player's deciding value. Clients read a level or a combat
// power from the first field, and a rank from the second one.
Body decidingFields(const World& world, const Role& player, uint32_t packetId) {
  const uint32_t value = decidingValue(world, player, packetId);
  return Body().u32(value).u32(value);
}

// Sends the player's deciding value for each red packet. Clients derive his tiers from these values.
void sendDecidingValues(Session& session) {
  for (const auto& [packetId, tiers] : allTiers()) {
    const Body fields = decidingFields(session.world, *session.role, packetId);
    session.send(18, DecidingValue, Body().u32(packetId).raw(fields.bytes()));
  }
}

// --- The state of the red packets ---

int64_t secondsSinceMidnight(const World& world) { return world.localNow() / 1000 % kSecondsPerDay; }

// Returns the records of all tiers of a red packet.
Body tierRecords(World& world, uint32_t packetId, const std::vector<Tier>& tiers) {
  Body records;
  for (uint32_t i = 0; i < tiers.size(); ++i) {
    const Tier& tier = tiers[i];
    const Thing& share = tier.largestShare;
    const bool isItem = share.kind == Thing::Item;  // clients expect 1 for items, and 0 for ingots
    records.u32(tierId(i)).u32(tier.lowest).u32(tier.highest).u8(isItem).u16(share.id).zeros(10);
    records.u32(sharesLeft(world, packetId, i));
  }
  return records;
}

// Sends the state of each red packet: whether the player has grabbed a share, the countdowns, and the tiers.
void sendRedPackets(Session& session) {
  World& world = session.world;
  const int64_t secondOfDay = secondsSinceMidnight(world);

  // Clients expect four countdowns: to the begin and the end of the event, and to the opening and the closing of the
  // red packets. The event takes the whole day. The red packets open at noon, and close with the end of the event.
  constexpr uint32_t kSecondsUntilBegin = 0;
  const auto secondsUntilEnd = static_cast<uint32_t>(kSecondsPerDay - secondOfDay);
  const auto secondsUntilOpening = static_cast<uint32_t>(std::max<int64_t>(0, kOpeningTime - secondOfDay));
  const uint32_t secondsUntilClosing = secondsUntilEnd;

  for (const auto& [packetId, tiers] : allTiers()) {
    const bool hasShare = findShare(world, packetId, session.role->id) != nullptr;
    const Body fields = decidingFields(world, *session.role, packetId);
    const Body records = tierRecords(world, packetId, tiers);

    Body body;
    body.u32(packetId).u8(hasShare).raw(fields.bytes()).zeros(1);
    body.u32(kSecondsUntilBegin).u32(secondsUntilEnd).u32(secondsUntilOpening).u32(secondsUntilClosing);
    body.u32(static_cast<uint32_t>(tiers.size())).raw(records.bytes());
    session.send(18, RedPacketState, body);
  }
}

void sendSharesLeft(Session& session, uint32_t packetId, uint32_t tierIndex) {
  const uint32_t count = sharesLeft(session.world, packetId, tierIndex);
  session.send(18, SharesLeft, Body().u32(packetId).u32(tierId(tierIndex)).u32(count));
}

// --- Rankings ---

// Returns the record of a player in the ranking of a red packet.
Body rankingRecord(World& world, const Role& player, uint32_t packetId) {
  constexpr size_t kNameSize = 24;
  const Share* share = findShare(world, packetId, player.id);
  const uint32_t amount = share ? share->amount : 0;
  const uint32_t value = decidingValue(world, player, packetId);
  return Body().u32(player.id).u32(value).u32(amount).zeros(8).text(player.name, kNameSize);
}

// Sends the ranking of a red packet: the player's own record, and then those of the first ten players in `ranking`.
void sendRanking(Session& session, RedPacketMessage subId, uint32_t packetId, std::vector<const Role*> ranking) {
  // Clients show the player's own level, combat power or rank beside the ranking. It may have changed since it was
  // sent.
  sendDecidingValues(session);

  constexpr size_t kShownPlayers = 10;
  ranking.resize(std::min(ranking.size(), kShownPlayers));

  Body body;
  body.u32(packetId).raw(rankingRecord(session.world, *session.role, packetId).bytes());
  body.u8(static_cast<uint8_t>(ranking.size()));
  for (const Role* player : ranking) {
    body.raw(rankingRecord(session.world, *player, packetId).bytes());
  }
  session.send(18, subId, body);
}

// Returns all players for the ranking before a red packet opens. Those with the highest level or combat power come
// first.
std::vector<const Role*> playersByLevelOrPower(const World& world, uint32_t packetId) {
  // The map sorts the players by their values. Players with equal values keep their order.
  std::multimap<int, const Role*, std::greater<>> playersByValue;
  for (const Role* player : world.players()) {
    const int value = packetId == ByLevel ? player->level : combatPower(world, *player);
    playersByValue.emplace(value, player);
  }

  std::vector<const Role*> players;
  for (const auto& [value, player] : playersByValue) {
    players.push_back(player);
  }
  return players;
}

// Returns the players who have grabbed a share, those with the largest shares first.
std::vector<const Role*> playersByShare(World& world, uint32_t packetId) {
  std::vector<Share> shares = packetsOfToday(world).grabs[packetId];
  std::ranges::sort(shares, std::greater(), &Share::amount);

  std::vector<const Role*> players;
  for (const Share& share : shares) {
    if (const Role* player = world.player(share.role)) players.push_back(player);
  }
  return players;
}

void sendRankingBeforeOpening(Session& session, Reader& request) {
  const uint32_t packetId = request.u32();
  if (!allTiers().contains(packetId)) return session.refuse(Refusal::NotPossible);
  sendRanking(session, RankingBeforeOpening, packetId, playersByLevelOrPower(session.world, packetId));
}

void sendRankingOfShares(Session& session, Reader& request) {
  const uint32_t packetId = request.u32();
  if (!allTiers().contains(packetId)) return session.refuse(Refusal::NotPossible);
  sendRanking(session, RankingOfShares, packetId, playersByShare(session.world, packetId));
}

// --- Grabbing ---

// Returns whether players can grab shares. World::hasPassed() allows it from one second before noon on, because the
// countdowns of clients can end up to a second early.
bool canGrabShares(const World& world) {
  const int64_t millisecondsSinceMidnight = world.localNow() % (1000 * kSecondsPerDay);
  const int64_t midnight = world.now() - millisecondsSinceMidnight;
  const int64_t noon = midnight + 1000 * kOpeningTime;
  return world.hasPassed(noon);
}

// Gives the player a share of a red packet. The request contains the id of his tier.
void grabShare(Session& session, Reader& request) {
  World& world = session.world;
  const uint32_t packetId = request.u32();
  const uint32_t requestedTierId = request.u32();
  const Tier* tier = findTier(packetId, requestedTierId);
  if (!tier) return session.refuse(Refusal::NotPossible);

  const uint32_t tierIndex = requestedTierId - 1;
  const uint32_t roleId = session.role->id;
  const bool isHisTier = tier->includes(decidingValue(world, *session.role, packetId));
  Thing share = tier->largestShare;
  share.count = randomAmount(world, *tier);

  Transaction transaction(session);
  transaction.require(canGrabShares(world), Refusal::NotOpen);
  transaction.require(isHisTier, Refusal::NotPossible);
  transaction.require(!findShare(world, packetId, roleId), Refusal::DoneForToday);
  transaction.require(sharesLeft(world, packetId, tierIndex) > 0, Refusal::OthersWereFaster);
  transaction.addReward(share);
  if (!transaction.commit()) return;

  storeShare(world, packetId, tierIndex, {.role = roleId, .amount = share.count});
  transaction.sendChanges();
  const uint32_t remainingShares = sharesLeft(world, packetId, tierIndex);
  session.send(18, GrabShare, Body().u32(packetId).u32(requestedTierId).u32(share.count).u32(remainingShares));

  for (const auto& [otherRoleId, otherSession] : world.activeSessions) {
    if (otherSession != &session) sendSharesLeft(*otherSession, packetId, tierIndex);
  }
}

// --- Opening ---

// Lets six random bots grab a share of a red packet. Leaves out those that don't belong to a tier, or have a share
// already.
void grabForBots(World& world, uint32_t packetId, const std::vector<Tier>& tiers) {
  constexpr int kBots = 6;
  for (int i = 0; i < kBots; ++i) {
    const auto botId = static_cast<uint32_t>(world.random.between(1, Bots::kLast));
    const Role* bot = world.player(botId);
    const uint32_t value = decidingValue(world, *bot, packetId);
    const auto tier = std::ranges::find_if(tiers, [value](const Tier& each) { return each.includes(value); });
    if (tier == tiers.end() || findShare(world, packetId, botId)) continue;

    const auto tierIndex = static_cast<uint32_t>(tier - tiers.begin());
    const uint32_t amount = randomAmount(world, *tier);
    storeShare(world, packetId, tierIndex, {.role = botId, .amount = amount});
  }
}

void sendOpening(Session& session, uint32_t packetId, const std::vector<Tier>& tiers) {
  constexpr uint32_t kIsOpen = 1;
  session.send(18, RedPacketOpened, Body().u32(packetId).u32(kIsOpen));
  for (uint32_t i = 0; i < tiers.size(); ++i) {
    sendSharesLeft(session, packetId, i);
  }
}

// Opens the red packets at noon: bots grab the first shares, and all players in the game receive the new state.
void openRedPacketsIfDue(World& world) {
  EventPackets& packets = packetsOfToday(world);
  if (packets.opened || secondsSinceMidnight(world) < kOpeningTime) return;

  packets.opened = true;
  for (const auto& [packetId, tiers] : allTiers()) {
    grabForBots(world, packetId, tiers);
    for (const auto& [roleId, session] : world.activeSessions) {
      sendOpening(*session, packetId, tiers);
    }
  }
}

const AddArea eventPackets({
    .requestHandlers = {{18, GrabShare, grabShare},
                        {18, RankingBeforeOpening, sendRankingBeforeOpening},
                        {18, RankingOfShares, sendRankingOfShares}},
    .onLogin = sendRedPackets,
    .sendNewDay = sendRedPackets,
    .onLevelUp = sendDecidingValues,
    .everySecond = openRedPacketsIfDue,
});

}  // namespace
}  // namespace peer
