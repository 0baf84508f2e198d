// The event dungeons: the rush river and the hundred-flower valley.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

struct Run {
  int resets = 0;    // today
  int progress = 0;  // stages cleared today, since the last reset
  int reached = 0;   // stages that were cleared once
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Run, resets, progress, reached)
};
struct Dungeons {
  static constexpr const char* kName = "dungeons";
  std::map<int, Run> river, valley;  // by number, from 1
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Dungeons, river, valley)
};

namespace ResetTimesColumn {
enum : size_t { River = 1, Valley = 2 };
}

// The two kinds, and where they differ.
struct Kind {
  Encounter::Kind encounter;
  const char* table;
  std::map<int, Run> Dungeons::* runs;
  uint8_t list;        // sub id of the message with all records
  size_t resetColumn;  // in ResetTimes
};
constexpr Kind kRiver{Encounter::River, "ldlhBaseData", &Dungeons::river, 19, ResetTimesColumn::River};
constexpr Kind kValley{Encounter::Valley, "bhgBaseData", &Dungeons::valley, 20, ResetTimesColumn::Valley};

std::vector<int> missionsOf(const Row& dungeon) { return dungeon.numbers(DungeonColumn::Missions, 20); }

template <const Kind& kKind>
void sendDungeons(Session& session) {
  constexpr int kStages = 20;
  const Table& table = session.world.tables[kKind.table];
  Body body;
  body.u8(static_cast<uint8_t>(table.size()));
  for (const Row& row : table) {
    const int number = row.number(DungeonColumn::Id);
    const Run& run = (session.role->state<Dungeons>().*kKind.runs)[number];
    const std::vector<int> missions = missionsOf(row);
    body.u16(static_cast<uint16_t>(number)).u16(static_cast<uint16_t>(run.resets));
    body.u8(static_cast<uint8_t>(run.progress));
    for (int stage = 0; stage < kStages; ++stage) {
      const bool known = stage < static_cast<int>(missions.size());
      body.u16(known ? static_cast<uint16_t>(missions[static_cast<size_t>(stage)]) : 0);
      body.u8(stage < run.reached).u8(stage < run.progress).u8(0);
    }
  }
  session.send(2, kKind.list, body);
}

uint32_t resetPrice(const Row& dungeon, int resetsBefore) {
  constexpr int kLastPrice = 7;
  return static_cast<uint32_t>(
      dungeon.number(DungeonColumn::ResetPrices + static_cast<size_t>(std::min(resetsBefore, kLastPrice))));
}

// The new day brings a run that costs nothing: whoever has paid for one gets back the share of the stages that he has
// not cleared.
uint32_t refund(const Row& dungeon, const Run& run) {
  if (run.resets == 0) return 0;
  const auto stages = static_cast<uint32_t>(missionsOf(dungeon).size());
  const uint32_t left = stages - std::min(static_cast<uint32_t>(run.progress), stages);
  return left > 0 ? resetPrice(dungeon, run.resets - 1) * left / stages : 0;
}

// What may come back is not spent yet: else events would reward it.
void change(Role& role, const Row& dungeon, Run& run, const Run& next) {
  uint32_t& spent = role.state<Ledger>().ingotsSpent;
  spent += refund(dungeon, run);
  run = next;
  spent -= refund(dungeon, run);
}

template <const Kind& kKind>
void fightStage(Session& session, Reader& request) {
  Role& role = *session.role;
  const int number = request.u16();
  request.u16();
  const int mission = request.u16();
  const Table& table = session.world.tables[kKind.table];
  const std::vector<int> missions = missionsOf(table[number]);
  auto& runs = role.state<Dungeons>().*kKind.runs;
  Run& run = runs[number];
  if (!table.has(number) || role.level < table[number].number(DungeonColumn::Level)) {
    return session.refuse(Refusal::LevelTooLow);
  }
  const bool follows = kKind.encounter != Encounter::Valley || number == 1 || run.reached > 0 ||
                       runs[number - 1].reached == static_cast<int>(missionsOf(table[number - 1]).size());
  if (!follows) return session.refuse(Refusal::NotOpen);
  const auto stage = static_cast<size_t>(run.progress);
  if (stage >= missions.size() || missions[stage] != mission) return session.refuse(Refusal::NotPossible);
  if (fight(session, {kKind.encounter, number, mission}).stars == 0) return;
  const int progress = run.progress + 1;
  change(role, table[number], run, {run.resets, progress, std::max(run.reached, progress)});
}

void reset(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t which = request.u8();
  const uint16_t number = request.u16();
  const Kind& kind = which == Encounter::Valley ? kValley : kRiver;
  const Row& row = world.tables[kind.table][number];
  Run& run = (role.state<Dungeons>().*kind.runs)[number];
  const int allowed = world.tables["ResetTimes"][role.vip].number(kind.resetColumn);
  Transaction transaction(session);
  transaction.require(row.number(DungeonColumn::CanReset) != 0 && run.progress > 0, Refusal::NotPossible);
  transaction.require(run.resets < allowed, Refusal::DoneForToday);
  transaction.addCost(ingots(resetPrice(row, run.resets)));
  if (!transaction.commit()) return;
  change(role, row, run, {.resets = run.resets + 1, .reached = run.reached});
  transaction.sendBalances();
  session.send(11, 1, Body().u8(which).u16(number));
}

// --- Sweeps of the rest of a river dungeon: the first message asks, the second one does it ---

bool maySweep(const Session& session, int number) {
  constexpr int kLevel = 30, kVip = 3;
  const Role& role = *session.role;
  const int stages = static_cast<int>(missionsOf(session.world.tables[kRiver.table][number]).size());
  const auto& runs = role.state<Dungeons>().river;
  const auto run = runs.find(number);
  return run != runs.end() && run->second.reached == stages && run->second.progress < stages &&
         (role.level >= kLevel || role.vip >= kVip);
}

void agreeToSweep(Session& session, Reader& request) {
  maySweep(session, request.u16()) ? session.send(11, 2) : session.refuse(Refusal::NotPossible);
}

void sweep(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int number = request.u16();
  if (!maySweep(session, number)) return session.refuse(Refusal::NotPossible);
  const Row& row = world.tables[kRiver.table][number];
  const std::vector<int> missions = missionsOf(row);
  Run& run = role.state<Dungeons>().river[number];
  MissionRewards rewards;
  for (auto stage = static_cast<size_t>(run.progress); stage < missions.size(); ++stage) {
    win(world, role, missions[stage], rewards);
  }
  change(role, row, run, {run.resets, static_cast<int>(missions.size()), run.reached});
  pay(world, role, rewards);
  sendGains(session, rewards.things);
  sendDungeons<kRiver>(session);
  report(session, rewards);
  session.send(11, 3);
}

void sendAll(Session& session) {
  sendDungeons<kRiver>(session);
  sendDungeons<kValley>(session);
}

void mailPrices(World& world, Role& role) {
  uint32_t paid = 0;
  for (const Kind& kind : {kRiver, kValley}) {
    for (const auto& [number, run] : role.state<Dungeons>().*kind.runs) {
      paid += refund(world.tables[kind.table][number], run);
    }
  }
  if (paid == 0) return;
  sendMail(world, role,
           {.title = "重置退还",
            .text = "你花元宝重置的关卡当天没有打完，余下几关的元宝随信退还。",
            .things = {ingots(paid)}});
}

void beginAnew(World&, Role& role) {
  Dungeons& dungeons = role.state<Dungeons>();
  for (auto* runs : {&dungeons.river, &dungeons.valley}) {
    for (auto& [number, run] : *runs) {
      run = {.reached = run.reached};
    }
  }
}

const AddArea dungeons({
    .requestHandlers = {{8, 5, fightStage<kRiver>},
                        {8, 6, fightStage<kValley>},
                        {11, 1, reset},
                        {11, 2, agreeToSweep},
                        {11, 3, sweep}},
    .onLogin = sendAll,
    .onDayEnd = mailPrices,
    .onDayStart = beginAnew,
    .sendNewDay = sendAll,
});

}  // namespace
}  // namespace peer
