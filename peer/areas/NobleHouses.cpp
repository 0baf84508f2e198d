// The noble houses: a ladder of masters. Each can be fought once a day, and those who were beaten can be swept instead.
#include <algorithm>
#include <cmath>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct NobleHouses {
  static constexpr const char* kName = "nobleHouses";
  int open = 1;        // the highest stage that can be fought; one more than there are when all are beaten
  uint64_t today = 0;  // bit n: stage n + 1 was fought or swept
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(NobleHouses, open, today)
};
struct FirstWins {
  static constexpr const char* kName = "nobleFirstWins";
  std::map<int, std::string> names;  // by stage
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(FirstWins, names)
};

void sendProgress(Session& session) {
  const NobleHouses& houses = session.role->state<NobleHouses>();
  session.send(2, 48, Body().u16(static_cast<uint16_t>(houses.open)).u64(houses.today));
}

void sendFirstWins(Session& session) {
  const auto& names = session.world.shared<FirstWins>().names;
  Body body;
  body.u16(static_cast<uint16_t>(names.size()));
  for (const auto& [stage, name] : names) {
    body.u16(static_cast<uint16_t>(stage)).text(name, 24).u32(0);
  }
  session.send(2, 47, body);
}
void tellFirstWins(World& world) {
  for (const auto& [number, player] : world.activeSessions) {
    sendFirstWins(*player);
  }
}
void sendAll(Session& session) {
  sendFirstWins(session);
  sendProgress(session);
}

// What a master of this difficulty leaves behind.
Thing trophy(int difficulty, Random& random) {
  constexpr uint16_t kTrophies[][2] = {{503, 604}, {509, 508}, {508, 1000}, {750, 507}, {752, 1200}};
  const auto& choice = kTrophies[std::clamp(difficulty, 1, 5) - 1];
  return item(choice[random.chance(50) ? 1 : 0]);
}

// In percent. From some master on more than their levels has to grow: each difficulty begins below the end of the last.
int strengthOf(int stage) {
  constexpr int kUsual = 20;  // so many of them
  constexpr double kGrowth = 1.06;
  return static_cast<int>(100 * std::pow(kGrowth, std::max(stage - kUsual, 0)));
}

void challenge(Session& session, int stage, int mission) {
  World& world = session.world;
  Role& role = *session.role;
  NobleHouses& houses = role.state<NobleHouses>();
  role.countAction(DailyAction::NobleHouse);
  const FightOutcome fought =
      fight(session, {Encounter::NobleHouse, stage, mission, stage == houses.open ? strengthOf(stage) : 100});
  if (fought.stars > 0) {
    houses.today |= uint64_t{1} << (stage - 1);
    if (stage == houses.open) {
      ++houses.open;
      if (world.shared<FirstWins>().names.try_emplace(stage, role.name).second) tellFirstWins(world);
    }
    const Gain gain =
        give(world, role, trophy(world.tables["MingmenTask"][stage].number(NobleHouseColumn::Difficulty), world.random))
            .front();
    session.send(8, 14, Body().u8(0).u16(gain.thing.id).u64(gain.uid).u32(fought.rewards.silver));
  }
  sendProgress(session);
}

void sweep(Session& session, int stage, int mission) {
  constexpr int kLevel = 60;
  constexpr uint32_t kPrice = 5;
  World& world = session.world;
  Role& role = *session.role;
  NobleHouses& houses = role.state<NobleHouses>();
  Transaction transaction(session);
  transaction.require(stage < houses.open, Refusal::NotOpen)
      .require(role.vip > 0 || role.level >= kLevel, Refusal::LevelTooLow);
  transaction.addCost(ingots(kPrice))
      .addReward(trophy(world.tables["MingmenTask"][stage].number(NobleHouseColumn::Difficulty), world.random));
  if (!transaction.commit()) return;
  role.countAction(DailyAction::NobleHouse);
  houses.today |= uint64_t{1} << (stage - 1);
  MissionRewards rewards;
  win(world, role, mission, rewards);
  pay(world, role, rewards);
  rewards.things.push_back(transaction.gains().front());

  sendSweepResult(session, SweptStage::NobleHouse, stage, rewards);
  sendProgress(session);  // which the result lets through
  report(session, rewards);
}

void answer(Session& session, Reader& request) {
  const int stage = request.u16();
  const bool sweeps = request.u16() != 0;
  const Table& stages = session.world.tables["MingmenTask"];
  const NobleHouses& houses = session.role->state<NobleHouses>();
  if (!stages.has(stage) || stage > houses.open) return session.refuse(Refusal::NotOpen);
  if (houses.today >> (stage - 1) & 1) return session.refuse(Refusal::DoneForToday);
  const int mission = stages[stage].number(NobleHouseColumn::Mission);
  sweeps ? sweep(session, stage, mission) : challenge(session, stage, mission);
}

void renameFirstWinner(World& world, const std::string& before, const std::string& now) {
  for (auto& [stage, name] : world.shared<FirstWins>().names) {
    if (name == before) name = now;
  }
  tellFirstWins(world);
}

const AddArea nobleHouses({
    .requestHandlers = {{8, 14, answer}},
    .onLogin = sendAll,
    .onDayStart = [](World&, Role& role) { role.state<NobleHouses>().today = 0; },
    .sendNewDay = sendProgress,
    .onRenamed = renameFirstWinner,
});

}  // namespace

}  // namespace peer
