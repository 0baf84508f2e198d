// The wealth god and his red packets.
//
// The player taps the god and gets silver for each tap, in runs of a few seconds. After each run, there is a cool-down,
// which gets longer with each run of the day. The player can pay ingots to end it. With a higher VIP level, he can end
// the first cool-downs of a day for free.
//
// After nine runs, the player can challenge the god: the taps of one run must take the god's whole life. A victory
// releases a red packet, and allows the player to raise the god's level. This costs silver and items. On a higher
// level, the god pays more silver and makes the lead hero stronger.
//
// A red packet is a gift for several players, each of whom gets a share. The winner takes the first share, and then
// others can open the red packet. Every ten minutes, a bot beats the god and releases a red packet, too.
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

// Sub ids of main id 2, of the requests and of their replies.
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
  bool beaten = false;  // the player has won the challenge, and can raise the level

  // End of the last cool-down, in milliseconds since 1970. 0 if there was none yet, or if the player has ended it.
  int64_t ready = 0;

  // Number of today's cool-downs, which is also the id of the last one's row in GoldgodCD. It doesn't rise beyond the
  // last row of this table.
  int step = 0;
  // Number of cool-downs that the player has paid to end today.
  uint32_t clears = 0;
  // Number of red packets that the player has opened today. The one from his own victory doesn't count.
  uint32_t grabs = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(WealthGod, level, runs, beaten, ready, step, clears, grabs)
};

// --- Tables ---

// GoldgodCD: the cool-downs of a day. Row 1 is for the first one, row 2 for the second one, and so on.
namespace CoolDownColumn {
enum : size_t {
  Seconds = 1,
  Price = 2  // ingots, see endCoolDown()
};
}

// GoldgodAward: the types of red packets.
namespace RedPacketColumn {
enum : size_t {
  Shares = 2,  // number of shares
  Item = 3     // item id
};
}

const Row& godLevelRow(const World& world, int level) { return world.tables["Goldgod"][level]; }

const Row& redPacketRow(const World& world, int type) { return world.tables["GoldgodAward"][type]; }

// Returns the row with the limits of the role's VIP level, or the last row if the table lacks the level.
const Row& vipRow(const World& world, const Role& role) {
  const Table& rows = world.tables["Moneytreevip"];
  return rows.has(role.vip) ? rows[role.vip] : rows.back();
}

// --- Runs and cool-downs ---

bool isCoolDownOver(const World& world, const WealthGod& god) { return world.hasPassed(god.ready); }

bool canChallenge(const WealthGod& god) { return god.runs >= kRunsBeforeChallenge && !god.beaten; }

void sendGod(Session& session) {
  const WealthGod& god = session.role->state<WealthGod>();
  const auto level = static_cast<uint8_t>(god.level);
  // After nine runs, the player can go on with ordinary runs before the challenge. Clients show each of them as run 9.
  const auto nextRun = static_cast<uint8_t>(std::min(god.runs + 1, kRunsBeforeChallenge));
  const auto coolDownsToday = static_cast<uint8_t>(god.step);
  const uint32_t secondsUntilReady = session.world.secondsUntil(god.ready);
  Body body;
  body.u8(level).u8(nextRun).u8(coolDownsToday).u32(secondsUntilReady);
  body.u8(canChallenge(god)).u8(god.beaten).u32(god.clears).u32(god.grabs);
  session.send(2, GodState, body);
}

// Begins the cool-down after a run.
void startCoolDown(const World& world, WealthGod& god) {
  const Table& coolDowns = world.tables["GoldgodCD"];
  god.step = std::min(god.step + 1, static_cast<int>(coolDowns.size()));
  const int64_t seconds = coolDowns[god.step].number(CoolDownColumn::Seconds);
  god.ready = world.now() + 1000 * seconds;
}

// Reads the number of taps in a run. Returns at most 100, because a run is too short for more.
uint32_t readTaps(Reader& request) {
  constexpr uint32_t kMaxTaps = 100;
  return std::min<uint32_t>(request.u16(), kMaxTaps);
}

// Returns the silver for the taps of a run or a challenge. Clients calculate this amount in the same way, and show it.
Thing silverForTaps(uint32_t taps, const WealthGod& god) {
  constexpr int kBasicSilver = 1000, kSilverPerLevel = 400;
  const auto silverPerTap = static_cast<uint32_t>(kBasicSilver + god.level * kSilverPerLevel);
  return silver(taps * silverPerTap);
}

// Handles the end of a run. The request contains the number of the player's taps.
void finishRun(Session& session, Reader& request) {
  const uint32_t taps = readTaps(request);
  WealthGod& god = session.role->state<WealthGod>();
  Transaction transaction(session);
  transaction.require(isCoolDownOver(session.world, god), Refusal::NotPossible);
  transaction.addReward(silverForTaps(taps, god));
  if (!transaction.commit()) return;

  god.runs = std::min(god.runs + 1, kRunsBeforeChallenge);
  session.role->countAction(DailyAction::WealthGod);
  startCoolDown(session.world, god);
  transaction.sendBalances();
  sendGod(session);
  session.send(2, Tap, Body().u32(session.world.secondsUntil(god.ready)));
}

// Ends the player's cool-down at once. With his VIP level, the first cool-downs of a day can be free.
void endCoolDown(Session& session, Reader&) {
  WealthGod& god = session.role->state<WealthGod>();
  const bool hasCoolDown = god.ready > 0;
  const int coolDownNumber = god.step;  // 1 for the first one of the day
  const int freeCoolDowns = vipRow(session.world, *session.role).number(MoneyTreeVipColumn::FreeCoolDownSteps);

  // A client whose clock is behind can still send this request when the cool-down is over. Then it costs nothing.
  const bool isFree = coolDownNumber <= freeCoolDowns || isCoolDownOver(session.world, god);

  // The price in the table is for the day's first payment. The second payment costs twice the price, and so on.
  const Row& coolDown = session.world.tables["GoldgodCD"][coolDownNumber];
  const auto basicPrice = static_cast<uint32_t>(coolDown.number(CoolDownColumn::Price));
  const uint32_t paymentNumber = god.clears + 1;
  const uint32_t price = basicPrice * paymentNumber;

  Transaction transaction(session);
  transaction.require(hasCoolDown, Refusal::NotPossible);
  if (!isFree) transaction.addCost(ingots(price));
  if (!transaction.commit()) return;

  if (!isFree) ++god.clears;
  god.ready = 0;
  transaction.sendBalances();
  sendGod(session);
  session.send(2, EndCoolDown);
}

// Raises the level of the player's god for silver and items. The player must have beaten the god on the present level.
void raiseLevel(Session& session, Reader&) {
  WealthGod& god = session.role->state<WealthGod>();
  const Row& row = godLevelRow(session.world, god.level);
  const auto silverPrice = static_cast<uint32_t>(row.number(WealthGodColumn::LevelUpPrice));
  const auto itemId = static_cast<uint16_t>(row.number(WealthGodColumn::LevelUpItem));
  const auto itemCount = static_cast<uint32_t>(row.number(WealthGodColumn::LevelUpItemCount));

  Transaction transaction(session);
  transaction.require(god.beaten, Refusal::NotPossible).addCost(silver(silverPrice));
  if (itemId > 0) transaction.addCost(item(itemId, itemCount));
  if (!transaction.commit()) return;

  ++god.level;
  god.runs = 0;
  god.beaten = false;
  transaction.sendBalances();  // clients subtract the items themselves
  sendGod(session);
  sendHeroProperties(session, session.role->heroes.front());  // the god's level makes the lead hero stronger
  session.send(2, LevelUp);
}

// --- Red packets ---

// A player's share of a red packet.
struct Share {
  uint32_t role = 0;  // role id
  std::string name;   // the player's name
  uint16_t item = 0;  // item id
  uint32_t count = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Share, role, name, item, count)
};

struct RedPacket {
  uint64_t uid = 0;
  std::string sender;         // name of the player who has beaten the god
  int type = 0;               // row of GoldgodAward
  std::vector<Share> shares;  // shares that players have taken
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RedPacket, uid, sender, type, shares)
};

// The red packets of all players.
struct RedPackets {
  static constexpr const char* kName = "redPackets";
  std::vector<RedPacket> packets;  // the newest one last
  uint64_t made = 0;               // uid of the newest red packet
  int64_t next = 0;                // next victory of a bot, in milliseconds since 1970; 0 in a new world
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RedPackets, packets, made, next)
};

// Adds a new red packet and returns it. If there are too many, removes the oldest one.
RedPacket& releaseRedPacket(World& world, const std::string& sender, int type) {
  constexpr size_t kMaxPackets = 30;
  RedPackets& redPackets = world.shared<RedPackets>();
  std::vector<RedPacket>& packets = redPackets.packets;
  if (packets.size() >= kMaxPackets) packets.erase(packets.begin());
  ++redPackets.made;
  packets.push_back({.uid = redPackets.made, .sender = sender, .type = type});
  return packets.back();
}

bool hasShare(const RedPacket& packet, const Role& role) {
  return std::ranges::find(packet.shares, role.id, &Share::role) != packet.shares.end();
}

bool isShareLeft(const World& world, const RedPacket& packet) {
  const int maxShares = redPacketRow(world, packet.type).number(RedPacketColumn::Shares);
  return static_cast<int>(packet.shares.size()) < maxShares;
}

// Returns the highest number of items that a share of a red packet can have.
int maxItemsInShare(const RedPacket& packet) {
  constexpr int kTypes = 3;
  constexpr int kMaxItems[kTypes] = {30, 6, 9};
  const int type = std::clamp(packet.type, 1, kTypes);
  return kMaxItems[type - 1];
}

// Gives the player a share of a red packet, with a random number of items. Then sends him the message OpenRedPacket. If
// he has opened the red packet, this is the reply. If he has won it, he gets the message without a request.
void takeShare(Session& session, RedPacket& packet) {
  Role& role = *session.role;
  const int maxCount = maxItemsInShare(packet);
  const int minCount = (maxCount + 2) / 3;  // a third, rounded up
  const auto count = static_cast<uint32_t>(session.world.random.between(minCount, maxCount));
  const auto itemId = static_cast<uint16_t>(redPacketRow(session.world, packet.type).number(RedPacketColumn::Item));

  packet.shares.push_back({.role = role.id, .name = role.name, .item = itemId, .count = count});
  sendGains(session, give(session.world, role, item(itemId, count)));
  session.send(2, OpenRedPacket, Body().u16(itemId).u32(count).u32(role.state<WealthGod>().grabs));
}

// Returns the newest red packets that the player can open, the newest one first.
std::vector<const RedPacket*> openableRedPackets(const World& world, const Role& role) {
  constexpr size_t kMaxPackets = 10;  // limit for one message
  const std::vector<RedPacket>& packets = world.shared<RedPackets>().packets;
  std::vector<const RedPacket*> openable;
  for (auto packet = packets.rbegin(); packet != packets.rend(); ++packet) {
    if (openable.size() == kMaxPackets) break;
    if (isShareLeft(world, *packet) && !hasShare(*packet, role)) openable.push_back(&*packet);
  }
  return openable;
}

// Sends the red packets that the player can open, and who has taken shares of them. The record of a red packet always
// has eight shares. Those that nobody has taken are empty.
void sendRedPackets(Session& session, Reader&) {
  constexpr size_t kSharesInRecord = 8, kSenderSize = 24, kNameSize = 28;
  const std::vector<const RedPacket*> packets = openableRedPackets(session.world, *session.role);
  Body body;
  body.u16(static_cast<uint16_t>(packets.size()));
  for (const RedPacket* packet : packets) {
    body.u64(packet->uid).text(packet->sender, kSenderSize).u8(static_cast<uint8_t>(packet->type)).zeros(9);
    for (size_t i = 0; i < kSharesInRecord; ++i) {
      const bool isTaken = i < packet->shares.size();
      const Share share = isTaken ? packet->shares[i] : Share{};
      body.text(share.name, kNameSize).u32(share.item).u32(share.count);
    }
  }
  session.send(2, ListRedPackets, body);
}

// Returns how many red packets the player can open per day. This depends on the god's level and on the VIP level.
int redPacketsPerDay(const World& world, const Role& role) {
  const Row& godLevel = godLevelRow(world, role.state<WealthGod>().level);
  const int extraPackets = vipRow(world, role).number(MoneyTreeVipColumn::ExtraRedPackets);
  return godLevel.number(WealthGodColumn::RedPacketsPerDay) + extraPackets;
}

void openRedPacket(Session& session, Reader& request) {
  const uint64_t uid = request.u64();
  const World& world = session.world;
  Role& role = *session.role;

  // Unknown red packets count as empty, because releaseRedPacket() removes old ones.
  std::vector<RedPacket>& packets = session.world.shared<RedPackets>().packets;
  const auto packet = std::ranges::find(packets, uid, &RedPacket::uid);
  const bool isKnown = packet != packets.end();
  if (isKnown && hasShare(*packet, role)) return session.refuse(Refusal::NotPossible);
  if (!isKnown || !isShareLeft(world, *packet)) return session.refuse(Refusal::OthersWereFaster);

  uint32_t& openedToday = role.state<WealthGod>().grabs;
  if (static_cast<int>(openedToday) >= redPacketsPerDay(world, role)) return session.refuse(Refusal::DoneForToday);

  ++openedToday;
  takeShare(session, *packet);
}

// --- The challenge ---

// Stores that the player has beaten the god, so that he can raise the god's level. The highest level can't be raised,
// so its runs begin anew instead. After nine of them, the player can win another challenge.
void storeVictory(const World& world, WealthGod& god) {
  const bool isHighestLevel = !world.tables["Goldgod"].has(god.level + 1);
  if (isHighestLevel) {
    god.runs = 0;
  } else {
    god.beaten = true;
  }
}

// Handles the end of a challenge. The request contains the number of the player's taps. He wins if the taps take the
// god's whole life.
void challengeGod(Session& session, Reader& request) {
  const uint32_t taps = readTaps(request);
  World& world = session.world;
  const Role& role = *session.role;
  WealthGod& god = session.role->state<WealthGod>();
  Transaction transaction(session);
  transaction.require(isCoolDownOver(world, god) && canChallenge(god), Refusal::NotPossible);
  transaction.addReward(silverForTaps(taps, god));
  if (!transaction.commit()) return;

  const Row& row = godLevelRow(world, god.level);
  const int64_t damage = taps * int64_t{leadHeroCombatPower(world, role)};
  const bool isWon = damage >= row.number(WealthGodColumn::Life);
  if (isWon) storeVictory(world, god);
  session.role->countAction(DailyAction::WealthGod);
  startCoolDown(world, god);

  transaction.sendBalances();
  sendGod(session);
  session.send(2, Challenge, Body().u8(isWon));
  if (!isWon) return;

  RedPacket& packet = releaseRedPacket(world, role.name, row.number(WealthGodColumn::RedPacket));
  takeShare(session, packet);
}

// Every ten minutes, lets a random bot beat the god and release a red packet of a random type. In a new world, the
// first red packet comes after ten minutes, too.
void beatGodAsBotIfDue(World& world) {
  constexpr int64_t kPause = 10 * 60 * 1000;  // milliseconds
  constexpr int kTypes = 3;
  int64_t& nextVictory = world.shared<RedPackets>().next;
  if (nextVictory > world.now()) return;

  const bool isNewWorld = nextVictory == 0;
  nextVictory = world.now() + kPause;
  if (isNewWorld) return;

  const Role* bot = world.player(static_cast<uint32_t>(world.random.between(1, Bots::kLast)));
  if (bot) releaseRedPacket(world, bot->name, world.random.between(1, kTypes));
}

// --- Effects of new names, levels and days ---

// Replaces a player's old name in the red packets.
void renamePlayer(World& world, const std::string& oldName, const std::string& newName) {
  for (RedPacket& packet : world.shared<RedPackets>().packets) {
    if (packet.sender == oldName) packet.sender = newName;
    for (Share& share : packet.shares) {
      if (share.name == oldName) share.name = newName;
    }
  }
}

// Raises the four attributes of the lead hero. The god's level decides how much.
void addProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  constexpr size_t kAttributes = 4;  // the first four properties
  const bool isLeadHero = hero.uid == role.heroes.front().uid;
  if (!isLeadHero) return;

  const Row& row = godLevelRow(world, role.state<WealthGod>().level);
  for (size_t i = 0; i < kAttributes; ++i) {
    properties[i] += static_cast<float>(row.number(WealthGodColumn::Properties + i));
  }
}

void startDay(World& world, Role& role) {
  // A cool-down that goes on after midnight counts as the first one of the new day.
  WealthGod& god = role.state<WealthGod>();
  god.step = isCoolDownOver(world, god) ? 0 : 1;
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
    .everySecond = beatGodAsBotIfDue,
    .addProperties = addProperties,
});

}  // namespace
}  // namespace peer
