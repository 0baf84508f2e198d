// The trials: three *ventures* and four *heart demons*, each a chapter of five bosses.
//
// The player fights the bosses of a chapter in their order, and can sweep those whom he has beaten before. Each battle
// and each sweep costs one of the chapter's daily attempts, and so does a lost battle. Bosses of ventures leave iron
// sand, which is used to enhance equipment. Heart demons leave heart methods, and later bosses leave better ones.
#include <algorithm>
#include <array>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// Sub ids of main id 2.
enum ProgressMessage : uint8_t { Progress = 67 };
// Sub ids of main id 8.
enum BossMessage : uint8_t { EnterBoss = 17 };

constexpr int kChapters = 7;
constexpr int kBosses = 5;  // number of bosses in each chapter

// A role's progress in the trials, by chapter - 1.
struct Trials {
  static constexpr const char* kName = "trials";
  std::array<int, kChapters> won{};   // bosses beaten so far
  std::array<int, kChapters> used{};  // attempts used today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trials, won, used)
};

// EvilTime, by chapter. `Level` opens the chapter, while each boss also requires a level of his own.
namespace TrialChapterColumn {
enum : size_t { Level = 2, AttemptsPerDay = 5 };
}

// Returns whether a chapter belongs to the heart demons. The chapters before them are ventures.
bool isHeartDemon(int chapter) {
  constexpr int kFirstHeartDemon = 4;
  return chapter >= kFirstHeartDemon;
}

// Returns the number of bosses in all earlier chapters. Messages and the table EvilTask number the bosses of all
// chapters together, from 1.
int bossesBefore(int chapter) { return kBosses * (chapter - 1); }

int attemptsLeft(const World& world, const Role& role, int chapter) {
  const int attemptsPerDay = world.tables["EvilTime"][chapter].number(TrialChapterColumn::AttemptsPerDay);
  const int attemptsUsed = role.state<Trials>().used[static_cast<size_t>(chapter - 1)];
  return std::max(attemptsPerDay - attemptsUsed, 0);
}

// Sends the next boss of each chapter, and the attempts that are left.
void sendProgress(Session& session) {
  constexpr int kAllBossesBeaten = 255;
  const World& world = session.world;
  const Role& role = *session.role;
  Body body;
  body.u8(kChapters);
  for (int chapter = 1; chapter <= kChapters; ++chapter) {
    const int bossesBeaten = role.state<Trials>().won[static_cast<size_t>(chapter - 1)];
    const int nextBoss = bossesBeaten == kBosses ? kAllBossesBeaten : bossesBefore(chapter) + bossesBeaten + 1;
    const bool isOpen = role.level >= world.tables["EvilTime"][chapter].number(TrialChapterColumn::Level);
    body.u32(static_cast<uint32_t>(chapter)).u32(static_cast<uint32_t>(nextBoss)).u8(isOpen);
    body.u16(static_cast<uint16_t>(attemptsLeft(world, role, chapter)));
  }
  session.send(2, Progress, body);
}

// Returns what a boss leaves, in addition to the rewards of his mission. `boss` is his number within the chapter.
Thing drawPrize(World& world, int chapter, int boss) {
  constexpr uint16_t kIronSand = 502;
  if (!isHeartDemon(chapter)) return item(kIronSand, static_cast<uint32_t>(boss));

  const int highestQuality = 2 + (boss + 1) / 2;  // 3, 3, 4, 4 and 5
  std::vector<uint16_t> methods;
  for (const Row& method : world.tables["EvilEquipBaseData"]) {
    if (method.number(HeartMethodColumn::Quality) > highestQuality) continue;
    methods.push_back(static_cast<uint16_t>(method.number(HeartMethodColumn::Id)));
  }
  return {Thing::HeartMethod, world.random.oneOf(methods)};
}

void sweepBoss(Session& session, int chapter, int boss, int mission) {
  World& world = session.world;
  Role& role = *session.role;
  MissionRewards rewards;
  addMissionRewards(world, role, mission, rewards);
  give(world, role, drawPrize(world, chapter, boss), rewards.things);
  grantRewards(world, role, rewards);
  sendSweepResult(session, SweptStage::Trial, boss, rewards);
  sendRewardEffects(session, rewards);
}

void fightBoss(Session& session, int chapter, int boss, int mission) {
  const Thing prize = drawPrize(session.world, chapter, boss);
  const FightOutcome outcome = fight(session, {.kind = Encounter::Trial, .mission = mission, .prize = prize});
  if (outcome.stars > 0) ++session.role->state<Trials>().won[static_cast<size_t>(chapter - 1)];
}

// Starts a battle against a boss, or a sweep.
void enterBoss(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const int bossId = request.u16();
  const bool isSweep = request.u16() != 0;
  request.u16();  // ignored: the mission, which is also in the table
  const int chapter = request.u16();
  if (chapter < 1 || chapter > kChapters) return session.refuse(Refusal::NotPossible);
  const int boss = bossId - bossesBefore(chapter);
  if (boss < 1 || boss > kBosses) return session.refuse(Refusal::NotPossible);

  Trials& trials = role.state<Trials>();
  const int bossesBeaten = trials.won[static_cast<size_t>(chapter - 1)];
  const Row& bossRow = world.tables["EvilTask"][bossId];
  const bool isLevelTooLow = role.level < bossRow.number(TrialColumn::Level);
  if (isLevelTooLow || boss > bossesBeaten + 1) return session.refuse(Refusal::NotOpen);
  if (attemptsLeft(world, role, chapter) == 0) return session.refuse(Refusal::DoneForToday);

  // Beaten bosses can only be swept, and the others only be fought.
  const bool isBeaten = boss <= bossesBeaten;
  if (isSweep != isBeaten) return session.refuse(Refusal::NotPossible);

  ++trials.used[static_cast<size_t>(chapter - 1)];
  role.countAction(isHeartDemon(chapter) ? DailyAction::HeartDemon : DailyAction::Venture);
  const int mission = bossRow.number(TrialColumn::Mission);
  if (isSweep) {
    sweepBoss(session, chapter, boss, mission);
  } else {
    fightBoss(session, chapter, boss, mission);
  }
  if (isHeartDemon(chapter)) sendHeartMethods(session);
  sendProgress(session);
}

void onDayStart(World&, Role& role) { role.state<Trials>().used = {}; }

const AddArea trials({
    .requestHandlers = {{8, EnterBoss, enterBoss}},
    .onLogin = sendProgress,
    .onDayStart = onDayStart,
    .sendNewDay = sendProgress,
    .onLevelUp = sendProgress,
});

}  // namespace
}  // namespace peer
