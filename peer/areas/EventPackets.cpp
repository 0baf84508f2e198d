// The red packets of the activity centre.
//
// There are three red packets each day. They open at noon, and close at midnight. Each player can grab one share of
// each packet. A packet has several tiers: the player's level, his combat power or his rank in combat power decides
// which one is his. Each tier has a limited number of shares, and some bots take theirs at once. So a player who is
// late may get nothing.
#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. The replies have the sub ids of their requests.
enum RedPacketMessage : uint8_t {
  PacketState = 1,
  GrabShare = 2,
  PacketOpened = 3,
  RankingBeforeOpening = 4,
  RankingOfShares = 5,
  SharesLeft = 6,
  DecidingValue = 7,
};

constexpr int64_t kSecondsPerDay = 24 * 3600;
constexpr int64_t kOpeningTime = 12 * 3600;  // seconds since midnight

// --- Packets and tiers ---

// The id of a red packet says which of a player's values decides his tier.
enum PacketId : uint32_t { ByLevel = 1, ByPower = 3, ByPowerRank = 4 };

// The players who get the same reward from a packet. In messages, the tiers of a packet have ids from 1.
struct Tier {
  // Range of the deciding values.
  uint32_t lowest;
  uint32_t highest;  // 0 for no limit

  Thing maxReward;  // items or ingots; a share has at least half of their number
  int shares;

  bool includes(uint32_t value) const { return value >= lowest && (highest == 0 || value <= highest); }
};

// Returns the tiers of each packet.
const std::map<uint32_t, std::vector<Tier>>& packetTiers() {
  static const std::map<uint32_t, std::vector<Tier>> tiers = {
      {ByLevel, {{10, 29, item(502, 10), 100}, {30, 49, item(503, 10), 60}, {50, 0, ingots(60), 30}}},
      {ByPower, {{500, 1999, item(501, 5), 100}, {2000, 9999, item(509, 5), 60}, {10000, 0, ingots(80), 30}}},
      {ByPowerRank, {{1, 10, ingots(200), 10}, {11, 100, ingots(100), 90}, {101, 2000, item(1500, 5), 500}}}};
  return tiers;
}

// --- State ---

// The share that a player has grabbed.
struct Share {
  uint32_t role = 0;    // role id
  uint32_t amount = 0;  // items or ingots
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Share, role, amount)
};

// The grabbed shares of one day.
struct EventPackets {
  static constexpr const char* kName = "eventPackets";

  int64_t day = 0;                               // days since 1970
  bool opened = false;                           // the packets are open, and the players know it
  std::map<uint32_t, std::vector<Share>> grabs;  // by packet id
  // Number of grabbed shares by packet id and index of the tier.
  std::map<uint32_t, std::map<uint32_t, int>> taken;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(EventPackets, day, opened, grabs, taken)
};

// Returns today's state. On a new day, it is empty.
EventPackets& packetsOfToday(World& world) {
  EventPackets& packets = world.shared<EventPackets>();
  if (packets.day != world.today()) packets = {.day = world.today()};
  return packets;
}

int sharesLeft(World& world, uint32_t packetId, uint32_t tierIndex) {
  const int grabbedShares = packetsOfToday(world).taken[packetId][tierIndex];
  return std::max(0, packetTiers().at(packetId)[tierIndex].shares - grabbedShares);
}

// Returns the share that a player has grabbed of a packet, or null.
const Share* findShare(World& world, uint32_t packetId, uint32_t roleId) {
  const std::vector<Share>& shares = packetsOfToday(world).grabs[packetId];
  const auto share = std::ranges::find(shares, roleId, &Share::role);
  return share == shares.end() ? nullptr : &*share;
}

void addShare(World& world, uint32_t packetId, uint32_t tierIndex, const Share& share) {
  packetsOfToday(world).grabs[packetId].push_back(share);
  ++packetsOfToday(world).taken[packetId][tierIndex];
}

// Returns the number of items or ingots in a new share.
uint32_t randomAmount(World& world, const Tier& tier) {
  const auto maxAmount = static_cast<int>(tier.maxReward.count);
  return static_cast<uint32_t>(world.random.between((maxAmount + 1) / 2, maxAmount));
}

// --- Deciding values ---

uint32_t powerRank(const World& world, const Role& role) {
  const int ownPower = combatPower(world, role);
  const auto isStronger = [&](const Role* player) { return combatPower(world, *player) > ownPower; };
  return 1 + static_cast<uint32_t>(std::ranges::count_if(world.players(), isStronger));
}

// Returns the player's value that decides his tier of a packet. Messages contain this value twice, because clients read
// ranks from one field, and all other values from another one.
uint32_t decidingValue(const World& world, const Role& player, uint32_t packetId) {
  switch (packetId) {
    case ByLevel:
      return player.level;
    case ByPower:
      return static_cast<uint32_t>(combatPower(world, player));
    default:
      return powerRank(world, player);
  }
}

// Sends the player's deciding values. With them, his client finds out which tiers are his.
void sendDecidingValues(Session& session) {
  for (const auto& [packetId, tiers] : packetTiers()) {
    const uint32_t value = decidingValue(session.world, *session.role, packetId);
    session.send(18, DecidingValue, Body().u32(packetId).u32(value).u32(value));
  }
}

// --- The state of the packets ---

int64_t secondOfDay(const World& world) { return world.localNow() / 1000 % kSecondsPerDay; }

void sendPackets(Session& session) {
  constexpr uint32_t kSecondsUntilBegin = 0;
  World& world = session.world;
  const int64_t now = secondOfDay(world);
  const auto secondsUntilMidnight = static_cast<uint32_t>(kSecondsPerDay - now);
  const auto secondsUntilOpening = static_cast<uint32_t>(std::max<int64_t>(0, kOpeningTime - now));

  for (const auto& [packetId, tiers] : packetTiers()) {
    const uint32_t value = decidingValue(world, *session.role, packetId);
    const bool hasShare = findShare(world, packetId, session.role->id) != nullptr;

    Body body;
    body.u32(packetId).u8(hasShare).u32(value).u32(value).zeros(1);
    body.u32(kSecondsUntilBegin).u32(secondsUntilMidnight).u32(secondsUntilOpening).u32(secondsUntilMidnight);
    body.u32(static_cast<uint32_t>(tiers.size()));
    for (uint32_t i = 0; i < tiers.size(); ++i) {
      const Tier& tier = tiers[i];
      const uint32_t tierId = i + 1;
      const bool isItem = tier.maxReward.kind == Thing::Item;
      body.u32(tierId).u32(tier.lowest).u32(tier.highest).u8(isItem).u16(tier.maxReward.id).zeros(10);
      body.u32(static_cast<uint32_t>(sharesLeft(world, packetId, i)));
    }
    session.send(18, PacketState, body);
  }
}

void sendSharesLeft(Session& session, uint32_t packetId, uint32_t tierIndex) {
  const uint32_t tierId = tierIndex + 1;
  const auto count = static_cast<uint32_t>(sharesLeft(session.world, packetId, tierIndex));
  session.send(18, SharesLeft, Body().u32(packetId).u32(tierId).u32(count));
}

// --- Rankings ---

// Returns the record of a player in the ranking of a packet.
Body rankingRecord(World& world, const Role& player, uint32_t packetId) {
  constexpr size_t kNameSize = 24;
  const Share* share = findShare(world, packetId, player.id);
  const uint32_t amount = share ? share->amount : 0;
  const uint32_t value = decidingValue(world, player, packetId);
  return Body().u32(player.id).u32(value).u32(amount).zeros(8).text(player.name, kNameSize);
}

void sendRanking(Session& session, RedPacketMessage subId, uint32_t packetId, std::vector<const Role*> players) {
  constexpr size_t kShownPlayers = 10;
  players.resize(std::min(players.size(), kShownPlayers));

  Body body;
  body.u32(packetId).raw(rankingRecord(session.world, *session.role, packetId).bytes());
  body.u8(static_cast<uint8_t>(players.size()));
  for (const Role* player : players) {
    body.raw(rankingRecord(session.world, *player, packetId).bytes());
  }
  session.send(18, subId, body);
}

// Sends the players with the highest level or combat power.
void sendRankingBeforeOpening(Session& session, Reader& request) {
  const uint32_t packetId = request.u32();
  if (!packetTiers().contains(packetId)) return session.refuse(Refusal::NotPossible);
  sendDecidingValues(session);

  using PlayerWithValue = std::pair<int, const Role*>;
  std::vector<PlayerWithValue> playersWithValues;
  for (const Role* player : session.world.players()) {
    const int value = packetId == ByLevel ? player->level : combatPower(session.world, *player);
    playersWithValues.emplace_back(value, player);
  }
  std::ranges::stable_sort(playersWithValues, std::greater(), &PlayerWithValue::first);

  std::vector<const Role*> players;
  for (const auto& [value, player] : playersWithValues) {
    players.push_back(player);
  }
  sendRanking(session, RankingBeforeOpening, packetId, std::move(players));
}

// Sends the players with the largest shares.
void sendRankingOfShares(Session& session, Reader& request) {
  const uint32_t packetId = request.u32();
  if (!packetTiers().contains(packetId)) return session.refuse(Refusal::NotPossible);
  sendDecidingValues(session);

  std::vector<Share> shares = packetsOfToday(session.world).grabs[packetId];
  std::ranges::sort(shares, std::greater(), &Share::amount);
  std::vector<const Role*> players;
  for (const Share& share : shares) {
    if (const Role* player = session.world.player(share.role)) players.push_back(player);
  }
  sendRanking(session, RankingOfShares, packetId, std::move(players));
}

// --- Grabbing ---

// Returns whether players can grab their shares. They can from a second before noon on, because the countdowns of
// clients may end early.
bool arePacketsOpen(const World& world) {
  const int64_t midnight = world.now() - world.localNow() % (1000 * kSecondsPerDay);
  return world.hasPassed(midnight + 1000 * kOpeningTime);
}

void grabShare(Session& session, Reader& request) {
  World& world = session.world;
  const uint32_t packetId = request.u32();
  const uint32_t tierId = request.u32();
  const uint32_t tierIndex = tierId - 1;
  const auto packet = packetTiers().find(packetId);
  const bool isKnown = packet != packetTiers().end() && tierIndex < packet->second.size();
  if (!isKnown) return session.refuse(Refusal::NotPossible);

  const Tier& tier = packet->second[tierIndex];
  const uint32_t roleId = session.role->id;
  Thing reward = tier.maxReward;
  reward.count = randomAmount(world, tier);

  Transaction transaction(session);
  transaction.require(arePacketsOpen(world), Refusal::NotOpen);
  transaction.require(tier.includes(decidingValue(world, *session.role, packetId)), Refusal::NotPossible);
  transaction.require(!findShare(world, packetId, roleId), Refusal::DoneForToday);
  transaction.require(sharesLeft(world, packetId, tierIndex) > 0, Refusal::TooSlow);
  transaction.addReward(reward);
  if (!transaction.commit()) return;

  addShare(world, packetId, tierIndex, {.role = roleId, .amount = reward.count});
  transaction.sendChanges();
  const auto remainingShares = static_cast<uint32_t>(sharesLeft(world, packetId, tierIndex));
  session.send(18, GrabShare, Body().u32(packetId).u32(tierId).u32(reward.count).u32(remainingShares));
  for (const auto& [otherRoleId, otherSession] : world.activeSessions) {
    if (otherSession != &session) sendSharesLeft(*otherSession, packetId, tierIndex);
  }
}

// --- Opening ---

// Lets some random bots grab their shares.
void grabForBots(World& world, uint32_t packetId) {
  constexpr int kBots = 6;
  const std::vector<Tier>& tiers = packetTiers().at(packetId);
  for (int i = 0; i < kBots; ++i) {
    const Role* bot = world.player(static_cast<uint32_t>(world.random.between(1, Bots::kLast)));
    const uint32_t value = decidingValue(world, *bot, packetId);
    const auto tier = std::ranges::find_if(tiers, [value](const Tier& each) { return each.includes(value); });
    if (tier == tiers.end() || findShare(world, packetId, bot->id)) continue;

    const auto tierIndex = static_cast<uint32_t>(tier - tiers.begin());
    const uint32_t amount = randomAmount(world, *tier);
    addShare(world, packetId, tierIndex, {.role = bot->id, .amount = amount});
  }
}

// Opens the packets at noon, and tells all players about it.
void openPacketsIfDue(World& world) {
  constexpr uint32_t kIsOpen = 1;
  EventPackets& packets = packetsOfToday(world);
  if (packets.opened || secondOfDay(world) < kOpeningTime) return;
  packets.opened = true;

  for (const auto& [packetId, tiers] : packetTiers()) {
    grabForBots(world, packetId);
    for (const auto& [roleId, session] : world.activeSessions) {
      session->send(18, PacketOpened, Body().u32(packetId).u32(kIsOpen));
      for (uint32_t i = 0; i < tiers.size(); ++i) {
        sendSharesLeft(*session, packetId, i);
      }
    }
  }
}

const AddArea eventPackets({
    .requestHandlers = {{18, GrabShare, grabShare},
                        {18, RankingBeforeOpening, sendRankingBeforeOpening},
                        {18, RankingOfShares, sendRankingOfShares}},
    .onLogin = sendPackets,
    .sendNewDay = sendPackets,
    .onLevelUp = sendDecidingValues,
    .everySecond = openPacketsIfDue,
});

}  // namespace
}  // namespace peer
