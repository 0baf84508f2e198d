// The noble houses: 64 stages, each with a master of a noble family.
//
// The player fights the masters in their order. He can fight a beaten master again, or sweep the stage: he pays ingots,
// and gets the rewards without a battle. Each stage can be won or swept once a day. All players see who has been the
// first to beat a master.
#include <algorithm>
#include <cmath>
#include <map>
#include <string>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 2.
enum ProgressMessage : uint8_t { FirstWinners = 47, Progress = 48 };
// Sub ids of main id 8.
enum StageMessage : uint8_t { EnterStage = 14 };

// A role's progress in the noble houses. The stages count from 1.
struct NobleHouses {
  static constexpr const char* kName = "nobleHouses";
  // Number of the first stage whose master isn't beaten yet. This stage and all stages before it are open. If the
  // player has beaten all masters, this is the number after the last stage.
  int open = 1;
  // The stages that the player has won or swept today, as bits: bit 0 for stage 1, and so on. These stages are closed
  // until tomorrow.
  uint64_t today = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(NobleHouses, open, today)

  bool isDoneToday(int stage) const { return (today & bitOf(stage)) != 0; }
  void markDoneToday(int stage) { today |= bitOf(stage); }
  void reopenStages() { today = 0; }
  static uint64_t bitOf(int stage) { return uint64_t{1} << (stage - 1); }
};

// The first player who has beaten each master.
struct FirstWins {
  static constexpr const char* kName = "nobleFirstWins";
  std::map<int, std::string> names;  // keys are stages
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(FirstWins, names)
};

// --- Messages ---

void sendProgress(Session& session) {
  const NobleHouses& houses = session.role->state<NobleHouses>();
  const auto highestOpenStage = static_cast<uint16_t>(houses.open);
  const uint64_t stagesDoneToday = houses.today;
  session.send(2, Progress, Body().u16(highestOpenStage).u64(stagesDoneToday));
}

void sendFirstWinners(Session& session) {
  const auto& names = session.world.shared<FirstWins>().names;
  Body body;
  body.u16(static_cast<uint16_t>(names.size()));
  for (const auto& [stage, name] : names) {
    body.u16(static_cast<uint16_t>(stage)).text(name, 24).zeros(4);
  }
  session.send(2, FirstWinners, body);
}

void sendFirstWinnersToAll(World& world) {
  for (const auto& [id, session] : world.activeSessions) {
    sendFirstWinners(*session);
  }
}

// --- Battles and sweeps ---

// Draws the item that the player gets for a stage in addition to the rewards of the mission. There are two possible
// items for each difficulty.
Thing drawPrize(World& world, int stage) {
  constexpr uint16_t kItems[][2] = {{503, 604}, {509, 508}, {508, 1000}, {750, 507}, {752, 1200}};
  const int difficulty = world.tables["MingmenTask"][stage].number(NobleHouseColumn::Difficulty);
  const auto& [firstItem, secondItem] = kItems[std::clamp(difficulty, 1, 5) - 1];
  const bool isSecond = world.random.percentChance(50);
  return item(isSecond ? secondItem : firstItem);
}

// Returns the strength of a master who isn't beaten yet, in percent of what is usual at his level. From stage 21 on, it
// grows by 6 % with each stage, so that only players whose heroes go on growing beat the last masters.
int strengthOfNewMaster(int stage) {
  constexpr int kLastUsualStage = 20;
  constexpr double kGrowth = 1.06;
  const int strongerStages = std::max(stage - kLastUsualStage, 0);
  return static_cast<int>(100 * std::pow(kGrowth, strongerStages));
}

// Handles the player's first victory over a master: opens the next stage, and stores the player as the first winner if
// nobody has beaten this master before.
void onNewMasterBeaten(World& world, Role& role, int wonStage) {
  role.state<NobleHouses>().open = wonStage + 1;
  const bool isFirstWinner = world.shared<FirstWins>().names.try_emplace(wonStage, role.name).second;
  if (isFirstWinner) sendFirstWinnersToAll(world);
}

// Gives the player an item for a won stage. Sends this item and the silver that he has already received.
void givePrize(Session& session, int stage, uint32_t silver) {
  constexpr uint8_t kItemKind = Thing::Item - 1;  // clients add 1 to the kind
  const Gain prize = give(session.world, *session.role, drawPrize(session.world, stage)).front();
  session.send(8, EnterStage, Body().u8(kItemKind).u16(prize.thing.id).u64(prize.uid).u32(silver));
}

void fightMaster(Session& session, int stage, int mission) {
  constexpr int kUsualStrength = 100;  // percent
  Role& role = *session.role;
  NobleHouses& houses = role.state<NobleHouses>();
  role.countAction(DailyAction::NobleHouse);

  // Only the first victory over a master is hard. Afterwards, he has his usual strength, so that the player can win the
  // rewards of the stage every day.
  const bool isNewMaster = stage == houses.open;
  const int strength = isNewMaster ? strengthOfNewMaster(stage) : kUsualStrength;
  const FightOutcome outcome =
      fight(session, {.kind = Encounter::NobleHouse, .place = stage, .mission = mission, .strength = strength});
  if (outcome.stars > 0) {
    houses.markDoneToday(stage);
    if (isNewMaster) onNewMasterBeaten(session.world, role, stage);
    givePrize(session, stage, outcome.rewards.silver);
  }
  sendProgress(session);
}

// Gives the player the rewards of a stage whose master he has beaten before.
void sweepStage(Session& session, int stage, int mission) {
  constexpr int kMinLevel = 60, kMinVip = 1;
  constexpr uint32_t kPrice = 5;
  World& world = session.world;
  Role& role = *session.role;
  NobleHouses& houses = role.state<NobleHouses>();
  const bool isUnlocked = role.vip >= kMinVip || role.level >= kMinLevel;
  Transaction transaction(session);
  transaction.require(stage < houses.open, Refusal::NotOpen)
      .require(isUnlocked, Refusal::LevelTooLow)
      .addCost(ingots(kPrice))
      .addReward(drawPrize(world, stage));
  if (!transaction.commit()) return;

  role.countAction(DailyAction::NobleHouse);
  houses.markDoneToday(stage);
  MissionRewards rewards;
  addMissionRewards(world, role, mission, rewards);
  grantRewards(world, role, rewards);
  rewards.things.push_back(transaction.gains().front());

  // The result must come before the progress, so that clients show the progress at once. Otherwise, a client that is
  // playing back a battle against a master would wait for the end of the playback, because the progress could reveal
  // the result of this battle.
  sendSweepResult(session, SweptStage::NobleHouse, stage, rewards);
  sendProgress(session);
  sendRewardEffects(session, rewards);
}

void enterStage(Session& session, Reader& request) {
  const int stage = request.u16();
  const bool isSweep = request.u16() != 0;
  const Table& stages = session.world.tables["MingmenTask"];
  const NobleHouses& houses = session.role->state<NobleHouses>();
  if (!stages.has(stage) || stage > houses.open) return session.refuse(Refusal::NotOpen);
  if (houses.isDoneToday(stage)) return session.refuse(Refusal::DoneForToday);

  const int mission = stages[stage].number(NobleHouseColumn::Mission);
  if (isSweep) {
    sweepStage(session, stage, mission);
  } else {
    fightMaster(session, stage, mission);
  }
}

// --- Events ---

void onLogin(Session& session) {
  sendFirstWinners(session);
  sendProgress(session);
}

void onDayStart(World&, Role& role) { role.state<NobleHouses>().reopenStages(); }

void onRenamed(World& world, const std::string& oldName, const std::string& newName) {
  for (auto& [stage, name] : world.shared<FirstWins>().names) {
    if (name == oldName) name = newName;
  }
  sendFirstWinnersToAll(world);
}

const AddArea nobleHouses({
    .requestHandlers = {{8, EnterStage, enterStage}},
    .onLogin = onLogin,
    .onDayStart = onDayStart,
    .sendNewDay = sendProgress,
    .onRenamed = onRenamed,
});

}  // namespace
}  // namespace peer
