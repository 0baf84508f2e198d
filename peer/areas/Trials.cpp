// Trials: the rush river, the heart demons and the stages of reincarnation. Their bosses are fought one after the
// other, and those who were beaten can be swept.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// --- The rush river and the heart demons ---

constexpr int kChapters = 7, kStages = 5;
constexpr int kFirstDemons = 4;  // the chapters before it belong to the river

struct Trials {
  static constexpr const char* kName = "trials";
  std::array<int, kChapters> won{};   // stages
  std::array<int, kChapters> used{};  // attempts, today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trials, won, used)
};

namespace TrialChapterColumn {
enum : size_t { Level = 2, Attempts = 5 };
}

int attemptsLeft(const World& world, const Trials& trials, int chapter) {
  return std::max(world.tables["EvilTime"][chapter].number(TrialChapterColumn::Attempts) -
                      trials.used[static_cast<size_t>(chapter - 1)],
                  0);
}

void sendChapters(Session& session) {
  constexpr uint32_t kAllWon = 255;
  const Role& role = *session.role;
  const auto& trials = role.state<Trials>();
  Body body;
  body.u8(kChapters);
  for (int chapter = 1; chapter <= kChapters; ++chapter) {
    const int won = trials.won[static_cast<size_t>(chapter - 1)];
    body.u32(static_cast<uint32_t>(chapter));
    body.u32(won == kStages ? kAllWon : static_cast<uint32_t>(kStages * (chapter - 1) + won + 1));
    body.u8(role.level >= session.world.tables["EvilTime"][chapter].number(TrialChapterColumn::Level));
    body.u16(static_cast<uint16_t>(attemptsLeft(session.world, trials, chapter)));
  }
  session.send(2, 67, body);
}

// Heart methods are what the demons leave behind; the better ones with the later stages. In the river there is sand,
// to forge with.
Thing prizeOf(World& world, int chapter, int stage) {
  constexpr uint16_t kSand = 502;
  if (chapter < kFirstDemons) return item(kSand, static_cast<uint32_t>(stage));
  std::vector<uint16_t> methods;
  for (const Row& row : world.tables["EvilEquipBaseData"]) {
    if (row.number(HeartMethodColumn::Quality) <= 2 + (stage + 1) / 2) {
      methods.push_back(static_cast<uint16_t>(row.number(HeartMethodColumn::Id)));
    }
  }
  return {Thing::HeartMethod, world.random.oneOf(methods)};
}

void sweep(Session& session, int chapter, int stage, int mission) {
  World& world = session.world;
  Role& role = *session.role;
  MissionRewards rewards;
  win(world, role, mission, rewards);
  give(world, role, prizeOf(world, chapter, stage), rewards.things);
  pay(world, role, rewards);
  sendSweepResult(session, SweptStage::Trial, stage, rewards);
  report(session, rewards);
}

void answer(Session& session, Reader& request) {
  const int number = request.u16();
  const bool sweeps = request.u16() != 0;
  request.u16();  // the mission; the table says which one it is
  const int chapter = request.u16(), stage = number - kStages * (chapter - 1);  // from 1
  if (chapter < 1 || chapter > kChapters || stage < 1 || stage > kStages) return session.refuse(Refusal::NotPossible);
  Role& role = *session.role;
  Trials& trials = role.state<Trials>();
  int& won = trials.won[static_cast<size_t>(chapter - 1)];
  const Row& row = session.world.tables["EvilTask"][number];
  if (role.level < row.number(TrialColumn::Level) || stage > won + 1) return session.refuse(Refusal::NotOpen);
  if (attemptsLeft(session.world, trials, chapter) == 0) return session.refuse(Refusal::DoneForToday);
  if (sweeps != (stage <= won)) return session.refuse(Refusal::NotPossible);
  ++trials.used[static_cast<size_t>(chapter - 1)];
  role.countAction(chapter < kFirstDemons ? DailyAction::RushRiver : DailyAction::HeartDemon);
  if (sweeps) {
    sweep(session, chapter, stage, row.number(TrialColumn::Mission));
  } else {
    const Thing prize = prizeOf(session.world, chapter, stage);
    const Encounter trial{.kind = Encounter::Trial, .mission = row.number(TrialColumn::Mission), .prize = prize};
    won += fight(session, trial).stars > 0;
  }
  if (chapter >= kFirstDemons) sendHeartMethods(session);
  sendChapters(session);
}

// --- Reincarnation ---

// What a rebirth takes: most bosses guard a pill for the spirit, every fourth one the pill of rebirth. Who has no
// rebirth left finds food for the spirits of his partners.
Thing pillOf(const World& world, const Cultivation& state, int stage) {
  constexpr uint16_t kSpiritPill = 10710, kRebirthPill = 507, kSpiritFood = 508;
  if (!world.tables["ReincarnationSpirit"].has(state.rebirths + 1)) return item(kSpiritFood);
  return item(stage % 4 == 0 ? kRebirthPill : kSpiritPill);
}

void climb(Session& session, Reader& request) {
  constexpr int kSweepVip = 6;
  World& world = session.world;
  Role& role = *session.role;
  Cultivation& state = role.state<Cultivation>();
  const int stage = request.u16();
  const bool sweeps = request.u16() != 0;
  if (stage != state.stagesWon + 1 + kReincarnationStages * difficulty(world, role))
    return session.refuse(Refusal::NotOpen);
  const int mission = world.tables["Reincarnation"][stage].number(ReincarnationStageColumn::Mission);
  if (!sweeps) {
    role.countAction(DailyAction::Reincarnation);
    if (fight(session, {.kind = Encounter::Trial, .mission = mission, .prize = pillOf(world, state, stage)}).stars ==
        0) {
      return;
    }
    ++state.stagesWon;
    state.highestStage = std::max(state.highestStage, stage);
    return;  // the client asks where it stands once the playback has ended
  }
  if (stage > state.highestStage || role.vip < kSweepVip) return session.refuse(Refusal::VipTooLow);
  role.countAction(DailyAction::Reincarnation);
  ++state.stagesWon;
  MissionRewards rewards;
  win(world, role, mission, rewards);
  give(world, role, pillOf(world, state, stage), rewards.things);
  pay(world, role, rewards);
  sendGains(session, rewards.things);
  Body result;
  result.u16(static_cast<uint16_t>(stage)).u32(rewards.experience).u32(rewards.silver).raw(thingList(rewards));
  session.send(8, 21, result);
  sendReincarnation(session);
  report(session, rewards);
}

const AddArea trials({
    .requestHandlers = {{8, 17, answer}, {8, 20, climb}},
    .onLogin = sendChapters,
    .onDayStart = [](World&, Role& role) { role.state<Trials>().used = {}; },
    .sendNewDay = sendChapters,
    .onLevelUp = sendChapters,
});

}  // namespace
}  // namespace peer
