// The god of wealth, who pays for taps, and the red packets that he lets fall when he is beaten.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

constexpr int kRuns = 9;  // before he can be challenged

struct WealthGod {
  static constexpr const char* kName = "wealthGod";
  int level = 1;
  int runs = 0;         // at this level
  bool beaten = false;  // at this level: now he can be raised
  int64_t ready = 0;    // milliseconds since 1970

  // Today:
  int step = 0;  // of the cool-down, which gets longer with every run
  uint32_t clears = 0;
  uint32_t grabs = 0;  // red packets of others
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(WealthGod, level, runs, beaten, ready, step, clears, grabs)
};

struct Share {
  uint32_t role = 0;
  std::string name;
  uint16_t item = 0;
  uint32_t count = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Share, role, name, item, count)
};

struct RedPacket {
  uint64_t uid = 0;
  std::string sender;
  int type = 0;
  std::vector<Share> shares;  // that are taken
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RedPacket, uid, sender, type, shares)
};

struct RedPackets {
  static constexpr const char* kName = "redPackets";
  std::vector<RedPacket> packets;  // the newest last
  uint64_t made = 0;
  int64_t next = 0;  // when somebody made up beats the god, in milliseconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RedPackets, packets, made, next)
};

// --- The god ---

namespace CoolDownColumn {
enum : size_t { Seconds = 1, Price = 2 };
}

const Row& godOf(const World& world, int level) { return world.tables["Goldgod"][level]; }
const Row& vipOf(const World& world, const Role& role) {
  const Table& rows = world.tables["Moneytreevip"];
  return rows.has(role.vip) ? rows[role.vip] : rows.back();
}
uint32_t coolDown(const Session& session) {  // seconds
  return session.world.secondsUntil(session.role->state<WealthGod>().ready);
}

void sendGod(Session& session) {
  const WealthGod& god = session.role->state<WealthGod>();
  Body body;
  body.u8(static_cast<uint8_t>(god.level)).u8(static_cast<uint8_t>(std::min(god.runs + 1, kRuns)));
  body.u8(static_cast<uint8_t>(god.step)).u32(coolDown(session));
  body.u8(god.runs >= kRuns && !god.beaten).u8(god.beaten).u32(god.clears).u32(god.grabs);
  session.send(2, 73, body);
}
void giveGod(Session& session, Reader&) { sendGod(session); }

void rest(Session& session) {
  const Table& steps = session.world.tables["GoldgodCD"];
  WealthGod& god = session.role->state<WealthGod>();
  god.step = std::min(god.step + 1, static_cast<int>(steps.size()));
  god.ready = session.world.now() + int64_t{1000} * steps[god.step].number(CoolDownColumn::Seconds);
  session.role->countAction(DailyAction::WealthGod);
  sendGod(session);
}

// No finger is quicker than this in one run.
uint32_t tapsOf(Reader& request) { return std::min<uint32_t>(request.u16(), 100); }

// Clients show it with each tap, whatever the run is for.
Thing silverFor(uint32_t taps, const WealthGod& god) {
  return silver(taps * static_cast<uint32_t>(god.level * 400 + 1000));
}

void pray(Session& session, Reader& request) {
  WealthGod& god = session.role->state<WealthGod>();
  Transaction transaction(session);
  transaction.require(session.world.hasPassed(god.ready), Refusal::NotPossible)
      .addReward(silverFor(tapsOf(request), god));
  if (!transaction.commit()) return;
  god.runs = std::min(god.runs + 1, kRuns);
  transaction.sendBalances();
  rest(session);
  session.send(2, 74, Body().u32(coolDown(session)));
}

void clearCoolDown(Session& session, Reader&) {
  WealthGod& god = session.role->state<WealthGod>();
  // Whoever would not have to wait any longer pays nothing.
  const bool isFree = session.world.hasPassed(god.ready) ||
                      god.step <= vipOf(session.world, *session.role).number(MoneyTreeVipColumn::FreeCoolDownSteps);
  const auto unit = static_cast<uint32_t>(session.world.tables["GoldgodCD"][god.step].number(CoolDownColumn::Price));
  Transaction transaction(session);
  transaction.require(god.ready > 0, Refusal::NotPossible).addCost(ingots(isFree ? 0 : (god.clears + 1) * unit));
  if (!transaction.commit()) return;
  god.clears += !isFree;
  god.ready = 0;
  transaction.sendBalances();
  sendGod(session);
  session.send(2, 76);
}

void raiseGod(Session& session, Reader&) {
  WealthGod& god = session.role->state<WealthGod>();
  const Row& row = godOf(session.world, god.level);
  Transaction transaction(session);
  transaction.require(god.beaten, Refusal::NotPossible)
      .addCost(silver(static_cast<uint32_t>(row.number(WealthGodColumn::LevelUpPrice))));
  if (row.number(WealthGodColumn::LevelUpItem) > 0) {
    transaction.addCost(item(static_cast<uint16_t>(row.number(WealthGodColumn::LevelUpItem)),
                             static_cast<uint32_t>(row.number(WealthGodColumn::LevelUpItemCount))));
  }
  if (!transaction.commit()) return;
  ++god.level;
  god.runs = 0;
  god.beaten = false;
  transaction.sendBalances();
  sendGod(session);
  sendHeroProperties(session, session.role->heroes.front());
  session.send(2, 77);  // clients take the items off their piles themselves
}

// --- Red packets ---

namespace RedPacketColumn {
enum : size_t { Shares = 2, Item = 3 };
}

RedPacket& release(World& world, const std::string& sender, int type) {
  constexpr size_t kKept = 30;
  RedPackets& all = world.shared<RedPackets>();
  if (all.packets.size() >= kKept) all.packets.erase(all.packets.begin());
  return all.packets.emplace_back(++all.made, sender, type);
}

bool hasShare(const RedPacket& packet, const Role& role) {
  return std::ranges::find(packet.shares, role.id, &Share::role) != packet.shares.end();
}
bool isOpenTo(const World& world, const RedPacket& packet, const Role& role) {
  const int shares = world.tables["GoldgodAward"][packet.type].number(RedPacketColumn::Shares);
  return static_cast<int>(packet.shares.size()) < shares && !hasShare(packet, role);
}

void grab(Session& session, RedPacket& packet) {
  Role& role = *session.role;
  const auto kind =
      static_cast<uint16_t>(session.world.tables["GoldgodAward"][packet.type].number(RedPacketColumn::Item));
  constexpr int kMost[] = {30, 6, 9};  // by type, from 1
  const int most = kMost[std::clamp(packet.type, 1, 3) - 1];
  const auto count = static_cast<uint32_t>(session.world.random.between((most + 2) / 3, most));
  packet.shares.push_back({role.id, role.name, kind, count});
  sendGains(session, give(session.world, role, item(kind, count)));
  session.send(2, 79, Body().u16(kind).u32(count).u32(role.state<WealthGod>().grabs));
}

void challenge(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  WealthGod& god = role.state<WealthGod>();
  const uint32_t taps = tapsOf(request);
  Transaction transaction(session);
  transaction.require(world.hasPassed(god.ready) && god.runs >= kRuns && !god.beaten, Refusal::NotPossible);
  if (!transaction.addReward(silverFor(taps, god)).commit()) return;
  const Row& row = godOf(world, god.level);
  const bool won = int64_t{taps} * leadHeroCombatPower(world, role) >= row.number(WealthGodColumn::Life);
  const bool isHighest = !world.tables["Goldgod"].has(god.level + 1);
  god.beaten = won && !isHighest;
  if (won && isHighest) god.runs = 0;
  transaction.sendBalances();
  rest(session);
  session.send(2, 75, Body().u8(won));
  if (won) grab(session, release(world, role.name, row.number(WealthGodColumn::RedPacket)));
}

void givePackets(Session& session, Reader&) {
  constexpr size_t kMost = 10, kShares = 8;
  std::vector<const RedPacket*> open;
  const auto& packets = session.world.shared<RedPackets>().packets;
  for (auto packet = packets.rbegin(); packet != packets.rend() && open.size() < kMost; ++packet) {
    if (isOpenTo(session.world, *packet, *session.role)) open.push_back(&*packet);
  }
  Body body;
  body.u16(static_cast<uint16_t>(open.size()));
  for (const RedPacket* packet : open) {
    body.u64(packet->uid).text(packet->sender, 24).u8(static_cast<uint8_t>(packet->type)).zeros(9);
    for (size_t i = 0; i < kShares; ++i) {
      const Share share = i < packet->shares.size() ? packet->shares[i] : Share{};
      body.text(share.name, 28).u32(share.item).u32(share.count);
    }
  }
  session.send(2, 78, body);
}

void openPacket(Session& session, Reader& request) {
  Role& role = *session.role;
  WealthGod& god = role.state<WealthGod>();
  auto& packets = session.world.shared<RedPackets>().packets;
  const auto packet = std::ranges::find(packets, request.u64(), &RedPacket::uid);
  if (packet != packets.end() && hasShare(*packet, role)) return session.refuse(Refusal::NotPossible);
  if (packet == packets.end() || !isOpenTo(session.world, *packet, role))
    return session.refuse(Refusal::OthersWereFaster);
  const int allowed = godOf(session.world, god.level).number(WealthGodColumn::RedPacketsPerDay) +
                      vipOf(session.world, role).number(MoneyTreeVipColumn::ExtraRedPackets);
  if (static_cast<int>(god.grabs) >= allowed) return session.refuse(Refusal::DoneForToday);
  ++god.grabs;
  grab(session, *packet);
}

// Now and then somebody else beats the god, too.
void beatNowAndThen(World& world) {
  constexpr int64_t kEvery = 10 * 60 * 1000;
  RedPackets& all = world.shared<RedPackets>();
  if (all.next > world.now()) return;
  if (all.next > 0) {
    const Role* winner = world.player(static_cast<uint32_t>(world.random.between(1, Bots::kLast)));
    if (winner) release(world, winner->name, world.random.between(1, 3));
  }
  all.next = world.now() + kEvery;
}

void renameInPackets(World& world, const std::string& before, const std::string& now) {
  for (RedPacket& packet : world.shared<RedPackets>().packets) {
    if (packet.sender == before) packet.sender = now;
    for (Share& share : packet.shares) {
      if (share.name == before) share.name = now;
    }
  }
}

// The higher the god has risen, the more he gives to the lead hero, attribute by attribute.
void strengthen(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  constexpr size_t kAttributes = 4;
  if (hero.uid != role.heroes.front().uid) return;
  const Row& row = godOf(world, role.state<WealthGod>().level);
  for (size_t i = 0; i < kAttributes; ++i) {
    properties[i] += static_cast<float>(row.number(WealthGodColumn::Properties + i));
  }
}

const AddArea wealthGod({
    .requestHandlers = {{2, 73, giveGod},
                        {2, 74, pray},
                        {2, 75, challenge},
                        {2, 76, clearCoolDown},
                        {2, 77, raiseGod},
                        {2, 78, givePackets},
                        {2, 79, openPacket}},
    .onDayStart =
        [](World& world, Role& role) {
          WealthGod& god = role.state<WealthGod>();
          god.step = world.hasPassed(god.ready) ? 0 : 1;  // a rest that goes on is the first of the new day
          god.clears = god.grabs = 0;
        },
    .sendNewDay = sendGod,
    .onRenamed = renameInPackets,
    .everySecond = beatNowAndThen,
    .addProperties = strengthen,
});

}  // namespace
}  // namespace peer
