// The trials: three *ventures* and four *heart demons*, each a chapter of five bosses.
//
// The player fights the bosses of a chapter in their order, and can sweep those whom he has beaten before. Each battle,
// even a lost one, and each sweep costs one of the chapter's daily attempts. Bosses of ventures leave iron sand, which
// is used to enhance equipment. Heart demons leave heart methods. Later bosses leave more or better things.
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

// A role's progress in the trials. Each array has one element for each chapter, at the index that indexOf() returns.
struct Trials {
  static constexpr const char* kName = "trials";
  std::array<int, kChapters> won{};   // bosses beaten so far
  std::array<int, kChapters> used{};  // attempts used today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trials, won, used)
};

// Returns the index of a chapter in the arrays of Trials. The chapters themselves are numbered from 1.
size_t indexOf(int chapter) { return static_cast<size_t>(chapter - 1); }

// Columns of the table EvilTime, which has a row for each chapter. `Level` is the player level from which the chapter
// is open. In addition, each of its bosses requires a level: see TrialColumn.
namespace TrialChapterColumn {
enum : size_t { Level = 2, AttemptsPerDay = 5 };
}

// Returns whether a chapter belongs to the heart demons. The chapters before them are ventures.
bool isHeartDemon(int chapter) {
  constexpr int kFirstHeartDemon = 4;
  return chapter >= kFirstHeartDemon;
}

// Returns the number of bosses in all earlier chapters. It is the difference between a boss's id and his number within
// the chapter: chapter 1 has the bosses 1 to 5, chapter 2 has the bosses 6 to 10, and so on.
int bossesBefore(int chapter) { return kBosses * (chapter - 1); }

int attemptsLeft(const World& world, const Role& role, int chapter) {
  const int attemptsPerDay = world.tables["EvilTime"][chapter].number(TrialChapterColumn::AttemptsPerDay);
  const int attemptsUsed = role.state<Trials>().used[indexOf(chapter)];
  return std::max(attemptsPerDay - attemptsUsed, 0);
}

// Sends the next boss and the remaining attempts of each chapter.
void sendProgress(Session& session) {
  constexpr int kAllBossesBeaten = 255;  // takes the place of the next boss
  const World& world = session.world;
  const Role& role = *session.role;
  Body body;
  body.u8(kChapters);
  for (int chapter = 1; chapter <= kChapters; ++chapter) {
    const int bossesBeaten = role.state<Trials>().won[indexOf(chapter)];
    const int nextBoss = bossesBeaten == kBosses ? kAllBossesBeaten : bossesBefore(chapter) + bossesBeaten + 1;
    const bool isOpen = role.level >= world.tables["EvilTime"][chapter].number(TrialChapterColumn::Level);
    body.u32(static_cast<uint32_t>(chapter)).u32(static_cast<uint32_t>(nextBoss)).u8(isOpen);
    body.u16(static_cast<uint16_t>(attemptsLeft(world, role, chapter)));
  }
  session.send(2, Progress, body);
}

// Returns the thing that the player gets for a boss, in addition to the rewards of the mission: iron sand in a venture,
// and a random heart method for a heart demon. `boss` is the number of the boss within the chapter. The higher this
// number, the more iron sand he leaves, or the better the heart methods can be.
Thing drawPrize(World& world, int chapter, int boss) {
  constexpr uint16_t kIronSand = 502;
  const auto ironSandCount = static_cast<uint32_t>(boss);
  if (!isHeartDemon(chapter)) return item(kIronSand, ironSandCount);

  const int highestQuality = 2 + (boss + 1) / 2;  // 3 to 5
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

// Lets the player fight a boss whom he hasn't beaten yet.
void fightBoss(Session& session, int chapter, int boss, int mission) {
  const Thing prize = drawPrize(session.world, chapter, boss);
  const FightOutcome outcome = fight(session, {.kind = Encounter::Trial, .mission = mission, .prize = prize});
  if (outcome.stars > 0) ++session.role->state<Trials>().won[indexOf(chapter)];
}

// Handles a request to fight against a boss or to sweep him.
void enterBoss(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const int bossId = request.u16();
  const bool isSweep = request.u16() != 0;
  request.u16();  // ignored: the mission, which is also in the table
  const int chapter = request.u16();
  const int boss = bossId - bossesBefore(chapter);  // number within the chapter
  const bool doesChapterExist = chapter >= 1 && chapter <= kChapters;
  const bool isBossInChapter = boss >= 1 && boss <= kBosses;
  if (!doesChapterExist || !isBossInChapter) return session.refuse(Refusal::NotPossible);

  Trials& trials = role.state<Trials>();
  const int nextBoss = trials.won[indexOf(chapter)] + 1;  // the first one who isn't beaten yet
  const Row& bossRow = world.tables["EvilTask"][bossId];
  const bool isLevelTooLow = role.level < bossRow.number(TrialColumn::Level);
  if (isLevelTooLow || boss > nextBoss) return session.refuse(Refusal::NotOpen);
  if (attemptsLeft(world, role, chapter) == 0) return session.refuse(Refusal::DoneForToday);

  // The player can only sweep the bosses whom he has beaten, and only fight the next one.
  const bool isPossible = isSweep ? boss < nextBoss : boss == nextBoss;
  if (!isPossible) return session.refuse(Refusal::NotPossible);

  ++trials.used[indexOf(chapter)];
  role.countAction(isHeartDemon(chapter) ? DailyAction::HeartDemon : DailyAction::Venture);
  const int mission = bossRow.number(TrialColumn::Mission);
  if (isSweep) {
    sweepBoss(session, chapter, boss, mission);
  } else {
    fightBoss(session, chapter, boss, mission);
  }
  if (isHeartDemon(chapter)) sendHeartMethods(session);  // the player may have got a new one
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
