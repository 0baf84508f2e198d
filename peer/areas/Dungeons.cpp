// The event dungeons of the adventure hub. Some belong to the rush river, and the others to the valley.
//
// A dungeon is a series of missions, its stages. In a *run*, the player wins the stages one after another. Each day
// begins a new run. The player can also reset a dungeon, which begins a new run at once. This costs ingots, and his VIP
// level limits the number of resets. If he hasn't won all stages of this run by the end of the day, he gets a part of
// the ingots back.
//
// Each dungeon requires a certain level. In the valley, the player must also have won all stages of the previous
// dungeon. Once he has won all stages of a river dungeon, he can sweep it in later runs: he gets the rewards for the
// remaining stages without a battle. Sweeps are open from level 30 or VIP level 3 on.
#include <algorithm>
#include <map>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of main id 2.
enum DungeonList : uint8_t { RiverDungeons = 19, ValleyDungeons = 20 };
// Sub ids of main id 8.
enum DungeonBattle : uint8_t { FightInRiver = 5, FightInValley = 6 };
// Sub ids of main id 11.
enum DungeonRequest : uint8_t { Reset = 1, PrepareSweep = 2, Sweep = 3 };

constexpr size_t kMaxStages = 20;

// A role's current run in a dungeon, and the best result of all its runs there.
struct Run {
  int resets = 0;    // resets today; if there are any, the player has paid for this run
  int progress = 0;  // stages won in this run
  int reached = 0;   // most stages won in any run
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Run, resets, progress, reached)
};

// A role's runs in all dungeons. The keys are the numbers of the dungeons in their table.
struct Dungeons {
  static constexpr const char* kName = "dungeons";
  std::map<int, Run> river;
  std::map<int, Run> valley;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Dungeons, river, valley)
};

// Columns of the table ResetTimes, which has a row for each VIP level. They say how often the player can reset the same
// dungeon on a day.
namespace ResetTimesColumn {
enum : size_t { River = 1, Valley = 2 };
}

// The differences between the dungeons of the river and those of the valley.
struct DungeonKind {
  Encounter::Kind encounter;
  const char* table;
  DungeonList listMessage;
  size_t resetColumn;  // column of ResetTimes
};
constexpr DungeonKind kRiver{
    .encounter = Encounter::River,
    .table = "ldlhBaseData",
    .listMessage = RiverDungeons,
    .resetColumn = ResetTimesColumn::River,
};
constexpr DungeonKind kValley{
    .encounter = Encounter::Valley,
    .table = "bhgBaseData",
    .listMessage = ValleyDungeons,
    .resetColumn = ResetTimesColumn::Valley,
};

std::map<int, Run>& runsOf(Role& role, const DungeonKind& kind) {
  Dungeons& dungeons = role.state<Dungeons>();
  return kind.encounter == Encounter::Valley ? dungeons.valley : dungeons.river;
}

// Returns the mission of each stage of a dungeon.
std::vector<int> stagesOf(const Row& dungeon) { return dungeon.nonZeroNumbers(DungeonColumn::Missions, kMaxStages); }

int stageCount(const Row& dungeon) { return static_cast<int>(stagesOf(dungeon).size()); }

// Returns the record of a dungeon and of the player's run there.
Body dungeonRecord(const Row& dungeon, const Run& run) {
  const auto number = static_cast<uint16_t>(dungeon.number(DungeonColumn::Id));
  Body record;
  record.u16(number).u16(static_cast<uint16_t>(run.resets)).u8(static_cast<uint8_t>(run.progress));

  // The record always has room for 20 stages. If the dungeon has fewer, the other missions are 0.
  std::vector<int> missions = stagesOf(dungeon);
  missions.resize(kMaxStages);
  int stage = 0;
  for (const int mission : missions) {
    const bool wasEverWon = stage < run.reached;
    const bool isWon = stage < run.progress;
    record.u16(static_cast<uint16_t>(mission)).u8(wasEverWon).u8(isWon).zeros(1);
    ++stage;
  }
  return record;
}

void sendDungeons(Session& session, const DungeonKind& kind) {
  const Table& dungeons = session.world.tables[kind.table];
  auto& runs = runsOf(*session.role, kind);
  Body body;
  body.u8(static_cast<uint8_t>(dungeons.size()));
  for (const Row& dungeon : dungeons) {
    const int number = dungeon.number(DungeonColumn::Id);
    body.raw(dungeonRecord(dungeon, runs[number]).bytes());
  }
  session.send(2, kind.listMessage, body);
}

void sendAllDungeons(Session& session) {
  sendDungeons(session, kRiver);
  sendDungeons(session, kValley);
}

// --- Paying for runs ---

// Returns the price of a reset in ingots. It rises with each earlier reset on the same day. From the eighth reset on,
// it stays the same.
uint32_t resetPrice(const Row& dungeon, int earlierResets) {
  constexpr int kPrices = 8;
  const auto priceIndex = static_cast<size_t>(std::min(earlierResets, kPrices - 1));
  return static_cast<uint32_t>(dungeon.number(DungeonColumn::ResetPrices + priceIndex));
}

// Returns the ingots that the player would get back if the day, and with it the run, ended now. If he has paid for the
// run, this is the part of the price for the stages that he hasn't won.
uint32_t refund(const Row& dungeon, const Run& run) {
  const bool isPaid = run.resets > 0;
  if (!isPaid) return 0;

  const auto stages = static_cast<uint32_t>(stageCount(dungeon));
  const uint32_t stagesWon = std::min(static_cast<uint32_t>(run.progress), stages);
  const uint32_t stagesLeft = stages - stagesWon;
  if (stagesLeft == 0) return 0;

  const int resetsBeforeThisRun = run.resets - 1;
  const uint32_t priceOfRun = resetPrice(dungeon, resetsBeforeThisRun);
  return priceOfRun * stagesLeft / stages;
}

// Replaces `run` by `newRun`, and updates the number of ingots that the player has spent. Some events reward him for
// spent ingots, so those that he can still get back don't count. With each stage that he wins, he can get back fewer
// ingots.
void updateRun(Role& role, const Row& dungeon, Run& run, const Run& newRun) {
  uint32_t& ingotsSpent = role.state<Ledger>().ingotsSpent;
  ingotsSpent += refund(dungeon, run);
  ingotsSpent -= refund(dungeon, newRun);
  run = newRun;
}

// Begins a new run in a dungeon. The player pays for it in ingots.
void resetDungeon(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint8_t encounterKind = request.u8();
  const uint16_t number = request.u16();
  const DungeonKind& kind = encounterKind == Encounter::Valley ? kValley : kRiver;
  const Table& dungeons = world.tables[kind.table];
  if (!dungeons.has(number)) return session.refuse(Refusal::NotPossible);
  const Row& dungeon = dungeons[number];
  Run& run = runsOf(role, kind)[number];

  const bool canReset = dungeon.number(DungeonColumn::CanReset) != 0 && run.progress > 0;
  const int resetsPerDay = world.tables["ResetTimes"][role.vip].number(kind.resetColumn);
  Transaction transaction(session);
  transaction.require(canReset, Refusal::NotPossible)
      .require(run.resets < resetsPerDay, Refusal::DoneForToday)
      .addCost(ingots(resetPrice(dungeon, run.resets)));
  if (!transaction.commit()) return;

  Run newRun = run;
  ++newRun.resets;
  newRun.progress = 0;
  updateRun(role, dungeon, run, newRun);
  transaction.sendBalances();
  session.send(11, Reset, Body().u8(encounterKind).u16(number));
}

// --- Battles ---

// Returns whether a dungeon of the valley is open. The first one always is. The others open when the player has won all
// stages of the previous dungeon. A dungeon where he has already won a stage is open in any case. Clients have the same
// rules.
bool isValleyDungeonOpen(const World& world, Role& role, int number) {
  auto& runs = runsOf(role, kValley);
  if (number == 1 || runs[number].reached > 0) return true;

  const int previous = number - 1;
  return runs[previous].reached == stageCount(world.tables[kValley.table][previous]);
}

// Lets the player fight in the next stage of a dungeon.
void fightStage(Session& session, Reader& request, const DungeonKind& kind) {
  const World& world = session.world;
  Role& role = *session.role;
  const int number = request.u16();
  request.u16();  // ignored
  const int mission = request.u16();

  const Table& dungeons = world.tables[kind.table];
  if (!dungeons.has(number)) return session.refuse(Refusal::LevelTooLow);
  const Row& dungeon = dungeons[number];
  Run& run = runsOf(role, kind)[number];
  if (role.level < dungeon.number(DungeonColumn::Level)) return session.refuse(Refusal::LevelTooLow);
  if (kind.encounter == Encounter::Valley && !isValleyDungeonOpen(world, role, number)) {
    return session.refuse(Refusal::NotOpen);
  }

  const std::vector<int> missions = stagesOf(dungeon);
  const auto stage = static_cast<size_t>(run.progress);
  const bool isNextStage = stage < missions.size() && missions[stage] == mission;
  if (!isNextStage) return session.refuse(Refusal::NotPossible);

  const FightOutcome outcome = fight(session, {.kind = kind.encounter, .place = number, .mission = mission});
  if (outcome.stars == 0) return;

  Run newRun = run;
  ++newRun.progress;
  newRun.reached = std::max(newRun.reached, newRun.progress);
  updateRun(role, dungeon, run, newRun);
}

void fightInRiver(Session& session, Reader& request) { fightStage(session, request, kRiver); }
void fightInValley(Session& session, Reader& request) { fightStage(session, request, kValley); }

// --- Sweeps of river dungeons ---
//
// The client sends two requests. The first one asks whether the sweep is possible, and the second one carries it out.

// Returns whether the player can sweep a river dungeon. He must have won all its stages in an earlier run, but not yet
// in this one.
bool canSweep(const Session& session, int number) {
  constexpr int kMinLevel = 30, kMinVip = 3;
  const Role& role = *session.role;
  const bool isUnlocked = role.level >= kMinLevel || role.vip >= kMinVip;
  const auto& runs = role.state<Dungeons>().river;
  const auto found = runs.find(number);
  if (!isUnlocked || found == runs.end()) return false;

  const Run& run = found->second;
  const int stages = stageCount(session.world.tables[kRiver.table][number]);
  return run.reached == stages && run.progress < stages;
}

void prepareSweep(Session& session, Reader& request) {
  const int number = request.u16();
  if (!canSweep(session, number)) return session.refuse(Refusal::NotPossible);
  session.send(11, PrepareSweep);
}

// Sweeps a river dungeon: the player gets the rewards for all stages that he hasn't won in this run.
void sweepDungeon(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int number = request.u16();
  if (!canSweep(session, number)) return session.refuse(Refusal::NotPossible);

  const Row& dungeon = world.tables[kRiver.table][number];
  const std::vector<int> missions = stagesOf(dungeon);
  Run& run = runsOf(role, kRiver)[number];
  MissionRewards rewards;
  for (auto stage = static_cast<size_t>(run.progress); stage < missions.size(); ++stage) {
    addMissionRewards(world, role, missions[stage], rewards);
  }
  Run newRun = run;
  newRun.progress = static_cast<int>(missions.size());
  updateRun(role, dungeon, run, newRun);
  grantRewards(world, role, rewards);

  sendGains(session, rewards.things);
  sendDungeons(session, kRiver);
  sendRewardEffects(session, rewards);
  session.send(11, Sweep);
}

// --- Events ---

// Mails the player the ingots that he gets back for paid runs in which he hasn't won all stages.
void mailRefunds(World& world, Role& role) {
  uint32_t amount = 0;
  for (const DungeonKind& kind : {kRiver, kValley}) {
    for (const auto& [number, run] : runsOf(role, kind)) {
      amount += refund(world.tables[kind.table][number], run);
    }
  }
  if (amount == 0) return;
  sendMail(world, role,
           {.title = "重置退还",
            .text = "你花元宝重置的关卡当天没有打完，余下几关的元宝随信退还。",
            .things = {ingots(amount)}});
}

void startNewRuns(World&, Role& role) {
  for (const DungeonKind& kind : {kRiver, kValley}) {
    for (auto& [number, run] : runsOf(role, kind)) {
      run = {.resets = 0, .progress = 0, .reached = run.reached};
    }
  }
}

const AddArea dungeons({
    .requestHandlers = {{8, FightInRiver, fightInRiver},
                        {8, FightInValley, fightInValley},
                        {11, Reset, resetDungeon},
                        {11, PrepareSweep, prepareSweep},
                        {11, Sweep, sweepDungeon}},
    .onLogin = sendAllDungeons,
    .onDayEnd = mailRefunds,
    .onDayStart = startNewRuns,
    .sendNewDay = sendAllDungeons,
});

}  // namespace
}  // namespace peer
