// The wealth god and his red packets.
//
// The player taps the god for silver, in runs of a few seconds. After each run, the god rests, longer each time on the
// same day. The player can pay ingots to end a rest. With a higher VIP level, he can end the first rests of a day for
// free.
//
// After nine runs, the player can challenge the god: the taps of one run must take the god's whole life. A victory
// releases a red packet, and lets the player raise the god's level for silver and items. On a higher level, the god
// pays more silver and makes the lead hero stronger.
//
// A red packet is a gift for several players. The winner takes the first share, and then others can open the packet.
// Now and then, a bot wins, too.
#include <algorithm>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of the requests. The replies have the same ones.
enum WealthGodRequest : uint8_t {
  GodState = 73,
  Tap = 74,
  Challenge = 75,
  EndCoolDown = 76,
  LevelUp = 77,
  ListRedPackets = 78,
  OpenRedPacket = 79,
};

constexpr int kRunsBeforeChallenge = 9;

// A role's wealth god.
struct WealthGod {
  static constexpr const char* kName = "wealthGod";
  int level = 1;
  int runs = 0;         // runs on this level, up to kRunsBeforeChallenge
  bool beaten = false;  // the player has won the challenge on this level
  int64_t ready = 0;    // end of the god's rest, in milliseconds since 1970

  // Today's numbers.
  int step = 0;         // number of the last cool-down
  uint32_t clears = 0;  // cool-downs that the player has paid for
  uint32_t grabs = 0;   // red packets of other players that he has opened

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(WealthGod, level, runs, beaten, ready, step, clears, grabs)
};

// --- Tables ---

// GoldgodCD: the cool-downs of a day. A cool-down is the god's rest after a run.
namespace CoolDownColumn {
enum : size_t {
  Seconds = 1,
  Price = 2  // ingots; the n-th payment of a day costs n times the price
};
}

// GoldgodAward: the types of red packets.
namespace RedPacketColumn {
enum : size_t {
  Shares = 2,  // number of shares
  Item = 3     // item id
};
}

// Returns the row of a level of the god.
const Row& levelRow(const World& world, int level) { return world.tables["Goldgod"][level]; }

const Row& redPacketRow(const World& world, int type) { return world.tables["GoldgodAward"][type]; }

// Returns the row of the role's VIP level, or the last one if the table lacks the level.
const Row& vipRow(const World& world, const Role& role) {
  const Table& rows = world.tables["Moneytreevip"];
  return rows.has(role.vip) ? rows[role.vip] : rows.back();
}

// --- The god ---

// Returns whether the player can challenge the god on his current level.
bool isChallengeOpen(const WealthGod& god) { return god.runs >= kRunsBeforeChallenge && !god.beaten; }

void sendGod(Session& session) {
  const WealthGod& god = session.role->state<WealthGod>();
  const auto nextRun = static_cast<uint8_t>(std::min(god.runs + 1, kRunsBeforeChallenge));
  Body body;
  body.u8(static_cast<uint8_t>(god.level)).u8(nextRun).u8(static_cast<uint8_t>(god.step));
  body.u32(session.world.secondsUntil(god.ready)).u8(isChallengeOpen(god)).u8(god.beaten);
  body.u32(god.clears).u32(god.grabs);
  session.send(2, GodState, body);
}

// Begins the god's rest after a run, and sends his new state.
void startCoolDown(Session& session) {
  const Table& coolDowns = session.world.tables["GoldgodCD"];
  WealthGod& god = session.role->state<WealthGod>();
  god.step = std::min(god.step + 1, static_cast<int>(coolDowns.size()));
  god.ready = session.world.now() + int64_t{1000} * coolDowns[god.step].number(CoolDownColumn::Seconds);
  session.role->countAction(DailyAction::WealthGod);
  sendGod(session);
}

// Reads the number of taps in a run. Limits it, because no finger can tap faster.
uint32_t readTaps(Reader& request) {
  constexpr uint32_t kMaxTaps = 100;
  return std::min<uint32_t>(request.u16(), kMaxTaps);
}

// Returns the silver for the taps of a run or a challenge. Clients show the same number while the player taps.
Thing silverForTaps(uint32_t taps, const WealthGod& god) {
  const auto silverPerTap = static_cast<uint32_t>(god.level * 400 + 1000);
  return silver(taps * silverPerTap);
}

void finishRun(Session& session, Reader& request) {
  const uint32_t taps = readTaps(request);
  WealthGod& god = session.role->state<WealthGod>();
  Transaction transaction(session);
  transaction.require(session.world.hasPassed(god.ready), Refusal::NotPossible);
  transaction.addReward(silverForTaps(taps, god));
  if (!transaction.commit()) return;

  god.runs = std::min(god.runs + 1, kRunsBeforeChallenge);
  transaction.sendBalances();
  startCoolDown(session);
  session.send(2, Tap, Body().u32(session.world.secondsUntil(god.ready)));
}

void endCoolDown(Session& session, Reader&) {
  WealthGod& god = session.role->state<WealthGod>();
  const Row& coolDown = session.world.tables["GoldgodCD"][god.step];
  const int lastFreeStep = vipRow(session.world, *session.role).number(MoneyTreeVipColumn::FreeMammonStages);
  const bool isOver = session.world.hasPassed(god.ready);
  const bool isFree = isOver || god.step <= lastFreeStep;
  const uint32_t price = (god.clears + 1) * static_cast<uint32_t>(coolDown.number(CoolDownColumn::Price));

  Transaction transaction(session);
  transaction.require(god.ready > 0, Refusal::NotPossible);
  if (!isFree) transaction.addCost(ingots(price));
  if (!transaction.commit()) return;

  if (!isFree) ++god.clears;
  god.ready = 0;
  transaction.sendBalances();
  sendGod(session);
  session.send(2, EndCoolDown);
}

void raiseLevel(Session& session, Reader&) {
  WealthGod& god = session.role->state<WealthGod>();
  const Row& row = levelRow(session.world, god.level);
  const auto silverPrice = static_cast<uint32_t>(row.number(GodColumn::LevelUpPrice));
  const auto itemId = static_cast<uint16_t>(row.number(GodColumn::LevelUpItem));
  const auto itemCount = static_cast<uint32_t>(row.number(GodColumn::LevelUpItemCount));

  Transaction transaction(session);
  transaction.require(god.beaten, Refusal::NotPossible).addCost(silver(silverPrice));
  if (itemId > 0) transaction.addCost(item(itemId, itemCount));
  if (!transaction.commit()) return;

  ++god.level;
  god.runs = 0;
  god.beaten = false;
  transaction.sendBalances();  // clients subtract the items themselves
  sendGod(session);
  sendHeroProperties(session, session.role->heroes.front());
  session.send(2, LevelUp);
}

// --- Red packets ---

// A player's share of a red packet.
struct Share {
  uint32_t role = 0;  // role id
  std::string name;   // of the player
  uint16_t item = 0;  // item id
  uint32_t count = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Share, role, name, item, count)
};

struct RedPacket {
  uint64_t uid = 0;
  std::string sender;  // name of the player who has beaten the god
  int type = 0;        // in GoldgodAward
  std::vector<Share> shares;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RedPacket, uid, sender, type, shares)
};

// The state that all roles share.
struct RedPackets {
  static constexpr const char* kName = "redPackets";
  std::vector<RedPacket> packets;  // the newest one last
  uint64_t made = 0;               // number of packets so far
  int64_t next = 0;                // next victory of a bot, in milliseconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RedPackets, packets, made, next)
};

// Adds a new red packet, and removes the oldest one if there are too many.
RedPacket& releaseRedPacket(World& world, const std::string& sender, int type) {
  constexpr size_t kMaxPackets = 30;
  RedPackets& redPackets = world.shared<RedPackets>();
  std::vector<RedPacket>& packets = redPackets.packets;
  if (packets.size() >= kMaxPackets) packets.erase(packets.begin());
  ++redPackets.made;
  return packets.emplace_back(redPackets.made, sender, type);
}

bool hasShare(const RedPacket& packet, const Role& role) {
  return std::ranges::find(packet.shares, role.id, &Share::role) != packet.shares.end();
}

bool canOpen(const World& world, const RedPacket& packet, const Role& role) {
  const int maxShares = redPacketRow(world, packet.type).number(RedPacketColumn::Shares);
  const bool isShareLeft = static_cast<int>(packet.shares.size()) < maxShares;
  return isShareLeft && !hasShare(packet, role);
}

// Gives the player a share of a red packet, with a random number of items.
void takeShare(Session& session, RedPacket& packet) {
  constexpr int kMaxCounts[] = {30, 6, 9};  // by type - 1
  Role& role = *session.role;
  const int maxCount = kMaxCounts[std::clamp(packet.type, 1, 3) - 1];
  const int minCount = (maxCount + 2) / 3;
  const auto count = static_cast<uint32_t>(session.world.random.between(minCount, maxCount));
  const auto itemId = static_cast<uint16_t>(redPacketRow(session.world, packet.type).number(RedPacketColumn::Item));

  packet.shares.push_back({role.id, role.name, itemId, count});
  sendGains(session, give(session.world, role, item(itemId, count)));
  session.send(2, OpenRedPacket, Body().u16(itemId).u32(count).u32(role.state<WealthGod>().grabs));
}

void sendRedPackets(Session& session, Reader&) {
  constexpr size_t kMaxPackets = 10, kSharesInRecord = 8, kSenderSize = 24, kNameSize = 28;
  const std::vector<RedPacket>& packets = session.world.shared<RedPackets>().packets;
  std::vector<const RedPacket*> openPackets;
  for (auto packet = packets.rbegin(); packet != packets.rend(); ++packet) {
    if (openPackets.size() == kMaxPackets) break;
    if (canOpen(session.world, *packet, *session.role)) openPackets.push_back(&*packet);
  }

  Body body;
  body.u16(static_cast<uint16_t>(openPackets.size()));
  for (const RedPacket* packet : openPackets) {
    body.u64(packet->uid).text(packet->sender, kSenderSize).u8(static_cast<uint8_t>(packet->type)).zeros(9);
    for (size_t i = 0; i < kSharesInRecord; ++i) {
      const Share share = i < packet->shares.size() ? packet->shares[i] : Share{};
      body.text(share.name, kNameSize).u32(share.item).u32(share.count);
    }
  }
  session.send(2, ListRedPackets, body);
}

void openRedPacket(Session& session, Reader& request) {
  const uint64_t uid = request.u64();
  const Role& role = *session.role;
  WealthGod& god = session.role->state<WealthGod>();
  std::vector<RedPacket>& packets = session.world.shared<RedPackets>().packets;
  const auto packet = std::ranges::find(packets, uid, &RedPacket::uid);
  const bool isKnown = packet != packets.end();
  if (isKnown && hasShare(*packet, role)) return session.refuse(Refusal::NotPossible);
  if (!isKnown || !canOpen(session.world, *packet, role)) return session.refuse(Refusal::TooSlow);

  const int packetsPerDay = levelRow(session.world, god.level).number(GodColumn::Grabs) +
                            vipRow(session.world, role).number(MoneyTreeVipColumn::ExtraMammonUses);
  if (static_cast<int>(god.grabs) >= packetsPerDay) return session.refuse(Refusal::DoneForToday);
  ++god.grabs;
  takeShare(session, *packet);
}

// --- The challenge ---

void challengeGod(Session& session, Reader& request) {
  const uint32_t taps = readTaps(request);
  World& world = session.world;
  const Role& role = *session.role;
  WealthGod& god = session.role->state<WealthGod>();
  Transaction transaction(session);
  transaction.require(world.hasPassed(god.ready) && isChallengeOpen(god), Refusal::NotPossible);
  transaction.addReward(silverForTaps(taps, god));
  if (!transaction.commit()) return;

  // On his highest level, the god can't be raised. So the player begins that level again, and can win it once more.
  const Row& row = levelRow(world, god.level);
  const int64_t damage = int64_t{taps} * leadHeroCombatPower(world, role);
  const bool isWon = damage >= row.number(GodColumn::Life);
  const bool isHighestLevel = !world.tables["Goldgod"].has(god.level + 1);
  god.beaten = isWon && !isHighestLevel;
  if (isWon && isHighestLevel) god.runs = 0;

  transaction.sendBalances();
  startCoolDown(session);
  session.send(2, Challenge, Body().u8(isWon));
  if (!isWon) return;

  RedPacket& packet = releaseRedPacket(world, role.name, row.number(GodColumn::RedPacket));
  takeShare(session, packet);
}

// Lets a random bot beat the god every ten minutes. This releases a red packet.
void beatGodAsBot(World& world) {
  constexpr int64_t kPause = 10 * 60 * 1000;
  constexpr int kTypes = 3;
  RedPackets& redPackets = world.shared<RedPackets>();
  if (redPackets.next > world.now()) return;

  const bool isFirstCall = redPackets.next == 0;
  redPackets.next = world.now() + kPause;
  if (isFirstCall) return;

  const Role* bot = world.player(static_cast<uint32_t>(world.random.between(1, Bots::kLast)));
  if (bot) releaseRedPacket(world, bot->name, world.random.between(1, kTypes));
}

// --- Other events ---

void renamePlayer(World& world, const std::string& oldName, const std::string& newName) {
  for (RedPacket& packet : world.shared<RedPackets>().packets) {
    if (packet.sender == oldName) packet.sender = newName;
    for (Share& share : packet.shares) {
      if (share.name == oldName) share.name = newName;
    }
  }
}

// Raises the four attributes of the lead hero, according to the god's level.
void addProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  constexpr size_t kAttributes = 4;  // the first properties
  const bool isLeadHero = hero.uid == role.heroes.front().uid;
  if (!isLeadHero) return;

  const Row& row = levelRow(world, role.state<WealthGod>().level);
  for (size_t i = 0; i < kAttributes; ++i) {
    properties[i] += static_cast<float>(row.number(GodColumn::Properties + i));
  }
}

void startDay(World& world, Role& role) {
  WealthGod& god = role.state<WealthGod>();
  const bool isResting = !world.hasPassed(god.ready);
  god.step = isResting ? 1 : 0;  // a rest from yesterday is the first cool-down of the new day
  god.clears = 0;
  god.grabs = 0;
}

const AddArea wealthGod({
    .requestHandlers = {{2, GodState, [](Session& session, Reader&) { sendGod(session); }},
                        {2, Tap, finishRun},
                        {2, Challenge, challengeGod},
                        {2, EndCoolDown, endCoolDown},
                        {2, LevelUp, raiseLevel},
                        {2, ListRedPackets, sendRedPackets},
                        {2, OpenRedPacket, openRedPacket}},
    .onDayStart = startDay,
    .sendNewDay = sendGod,
    .onRenamed = renamePlayer,
    .everySecond = beatGodAsBot,
    .addProperties = addProperties,
});

}  // namespace
}  // namespace peer
