// Battles that nobody watches: many at once, a mission over and over, and those of the time away from the game.
#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// A mission that is fought again and again. It ends when the player says so.
struct StageSweep {
  static constexpr const char* kName = "stageSweep";
  int mission = 0;  // 0 for none
  int battles = 0;
  int64_t seconds = 0;  // that were left
  int64_t since = 0;    // when that was; 0: at the next login
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(StageSweep, mission, battles, seconds, since)

  int64_t ends() const { return since + 1000 * seconds; }
  uint32_t left(const World& world) const {
    return since ? world.secondsUntil(ends()) : static_cast<uint32_t>(seconds);
  }
};
constexpr int kSecondsABattle = 180, kSweepsAtOnce = 6;  // from that VIP level on

struct SweptToday {
  static constexpr const char* kName = "sweptToday";
  std::map<int, int> battles;  // by mission
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SweptToday, battles)
};

// Nobody hurries on battles that are only counted. Heroes who are left alone take their time.
enum Watched : size_t { Watching = StoryColumn::Interval, Away = StoryColumn::IntervalAway };
int64_t secondsABattle(const World& world, int chapter, Watched watched = Watching) {
  return std::max(world.tables["StoryBaseData"][chapter].number(watched), 1);
}

int chapterOf(const World& world, int mission) {
  for (const Row& chapter : world.tables["StoryBaseData"]) {
    const std::vector<int> missions = missionsOf(world, chapter.number(StoryColumn::Id));
    if (std::ranges::find(missions, mission) != missions.end()) return chapter.number(StoryColumn::Id);
  }
  return 0;
}

// --- Stamina, which sweeps take, and which comes back by and by ---

struct Recovery {
  static constexpr const char* kName = "recovery";
  int64_t since = 0;  // when the last point came back, or some began to lack; 0 while none does
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recovery, since)
};
constexpr int64_t kRecovery = 240'000;  // milliseconds a point

uint32_t fullStamina(const World& world, const Role& role) {
  return static_cast<uint32_t>(world.tables["PlayerBaseData"][role.level].number(PlayerColumn::StaminaLimit));
}

void recover(World& world) {
  for (const auto& [id, known] : world.roles.all()) {
    const uint32_t full = fullStamina(world, known);
    const bool lacks = known.stamina < full;
    const int64_t since = known.state<Recovery>().since;
    if (lacks ? since != 0 && world.now() - since < kRecovery : since == 0) continue;
    Role& role = *world.roles.find(id);
    if (!lacks || since == 0) {
      role.state<Recovery>().since = lacks ? world.now() : 0;
      continue;
    }
    const int64_t points = std::min<int64_t>((world.now() - since) / kRecovery, full - role.stamina);
    role.stamina += static_cast<uint32_t>(points);
    role.state<Recovery>().since = role.stamina < full ? since + points * kRecovery : 0;
    if (Session* session = world.sessionOf(id)) session->send(2, 21, Body().u8(static_cast<uint8_t>(points)));
  }
}

struct Counted {
  ChapterRecord record;
  MissionRewards rewards;
};

// Clients tell of a result as battles of the chapter that they have heard of last, with as many defeats as it has seen.
void sendResult(Session& session, int chapter, const Counted& counted, int64_t seconds) {
  const auto& [record, rewards] = counted;
  Role& role = *session.role;
  const int here = std::exchange(role.chapter, chapter);
  auto known = role.chapters.extract(chapter);  // none where only the boss was beaten
  role.chapters[chapter] = record;
  sendChapter(session);
  Body body;
  body.u32(rewards.experience).u32(rewards.silver);
  body.u32(static_cast<uint32_t>(seconds)).u32(static_cast<uint32_t>(record.fights));
  for (const auto& [found, sold] : rewards.equipment) {
    body.i16(static_cast<int16_t>(found)).i16(static_cast<int16_t>(sold));
  }
  session.send(8, 8, body.raw(chestList(rewards.chests)));
  role.chapters.erase(chapter);
  role.chapters.insert(std::move(known));
  // Else they would go on believing what the result has told them. Of the chapter of the battles they compare the
  // newest record with the one before, so that it comes twice.
  sendChapter(session);
  role.chapter = here;
  sendChapter(session);
}

// Battles that are only counted, won as often as the lineup would win today. Chests stay closed where no result
// follows.
Counted fightOn(Session& session, int chapter, int64_t battles, bool isTold = true) {
  World& world = session.world;
  Role& role = *session.role;
  const std::vector<int> missions = missionsOf(world, chapter);
  constexpr int kTried = 40;
  int won = 0;
  for (int i = 0; i < kTried && !missions.empty(); ++i) {
    won += simulateFight(world, role, {Encounter::Story, chapter, world.random.oneOf(missions)}, world.random).isWon();
  }
  Counted counted{.record = {.fights = battles, .wins = (battles * won + kTried / 2) / kTried},
                  .rewards = {.opensChests = isTold}};
  for (int64_t i = 0; i < counted.record.wins; ++i) {
    win(world, role, world.random.oneOf(missions), counted.rewards);
  }
  pay(world, role, counted.rewards);
  keep(counted.record, counted.rewards);
  return counted;
}

namespace QuickBattlesColumn {
enum : size_t { Times = 1, FreeTimes = 2 };
}
namespace QuickBattlePriceColumn {
enum : size_t { Price = 1 };
}

// The first of a day are free.
void fightQuickly(Session& session, int chapter) {
  constexpr int kBattles = 20;
  World& world = session.world;
  Role& role = *session.role;
  if (chapter != role.chapter || !role.chapters.contains(chapter)) return session.refuse(Refusal::NotOpen);

  const Table& offers = world.tables["Fastbattlebuyvip"];  // by VIP level
  const Table& prices = world.tables["Fastbattlebuy"];     // of the first that is not free, the second, ...
  const Row& offer = offers.at(std::min<size_t>(role.vip, offers.size() - 1));
  const int bought = static_cast<int>(role.quickBattles), paid = bought - offer.number(QuickBattlesColumn::FreeTimes);
  const int price = paid < 0 ? 0
                             : prices.at(std::min<size_t>(static_cast<size_t>(paid), prices.size() - 1))
                                   .number(QuickBattlePriceColumn::Price);
  Transaction transaction(session);
  transaction.require(bought < offer.number(QuickBattlesColumn::Times), Refusal::DoneForToday)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;
  ++role.quickBattles;

  const Counted counted = fightOn(session, chapter, kBattles);
  role.countAction(DailyAction::Battle, static_cast<int>(counted.record.wins));
  session.send(8, 7, Body().u32(role.quickBattles).zeros(4));
  sendGains(session, counted.rewards.things);
  report(session, counted.rewards);
  sendResult(session, chapter, counted, kBattles * secondsABattle(world, chapter));
}

void startSweep(Session& session, int mission, int battles) {
  Role& role = *session.role;
  StageSweep& sweep = role.state<StageSweep>();
  const Row& row = session.world.tables["MissionBaseData"][mission];
  const auto stamina = static_cast<uint32_t>(battles * row.number(MissionColumn::Cost));
  const int chapter = chapterOf(session.world, mission);
  const auto known = role.chapters.find(chapter);
  const bool isWon = chapter < role.highestChapter || (known != role.chapters.end() && known->second.wins > 0);
  if (!chapter || !isWon) return session.refuse(Refusal::NotOpen);
  int& today = role.state<SweptToday>().battles[mission];
  if (sweep.mission || role.stamina < stamina) return session.refuse(Refusal::NotPossible);
  if (today >= row.number(MissionColumn::DailyLimit)) return session.refuse(Refusal::DoneForToday);
  if (today + battles > row.number(MissionColumn::DailyLimit)) return session.refuse(Refusal::TooFewLeft);
  today += battles;
  role.stamina -= stamina;
  const int64_t seconds = role.vip < kSweepsAtOnce ? battles * kSecondsABattle : 0;
  sweep = {.mission = mission, .battles = battles, .seconds = seconds, .since = session.world.now()};
  session.send(8, 7, Body().u32(role.quickBattles).zeros(4));
}

// A number of battles asks for a sweep; without it, the first one is a chapter.
void start(Session& session, Reader& request) {
  const int id = request.u16(), battles = request.u16();
  battles ? startSweep(session, id, battles) : fightQuickly(session, id);
}

void endSweep(Session& session, Reader&) {
  World& world = session.world;
  Role& role = *session.role;
  StageSweep& sweep = role.state<StageSweep>();
  if (!sweep.mission) return session.refuse(Refusal::NotPossible);
  int spared = 0;  // the last ones, which are not over
  const auto isOver = [&] { return world.hasPassed(sweep.ends() - int64_t{1000} * kSecondsABattle * spared); };
  while (role.vip < kSweepsAtOnce && spared < sweep.battles && !isOver()) {
    ++spared;
  }
  const int64_t battles = sweep.battles - spared;
  const int64_t gone = sweep.seconds ? int64_t{sweep.battles} * kSecondsABattle - (spared ? sweep.left(world) : 0) : 0;
  const int chapter = chapterOf(world, sweep.mission);
  // Each is worth the battles that somebody who watches has in that time.
  const int64_t wins = battles * std::max<int64_t>(kSecondsABattle / secondsABattle(world, chapter), 1);
  Counted swept{.record = {.fights = battles, .wins = battles}, .rewards = {.opensChests = true}};
  MissionRewards& rewards = swept.rewards;
  for (int64_t i = 0; i < wins; ++i) {
    win(world, role, sweep.mission, rewards);
  }
  pay(world, role, rewards);
  keep(swept.record, rewards);
  role.countAction(DailyAction::Battle, static_cast<int>(battles));
  const int cost = world.tables["MissionBaseData"][sweep.mission].number(MissionColumn::Cost);
  role.stamina += static_cast<uint32_t>(spared * cost);
  int& today = role.state<SweptToday>().battles[sweep.mission];
  today = std::max(today - spared, 0);  // they may have begun yesterday
  sweep = {};
  sendGains(session, rewards.things);
  report(session, rewards);
  sendResult(session, chapter, swept, gone);
}

// Heroes who are left alone fight where the player has chosen if they can live there. Else where they gain most, from
// there down to the nearest chapter that they can live on.
int chapterOfAbsence(const World& world, const Role& role) {
  int best = 1;
  int64_t most = 0;  // experience in the same time
  for (int chapter = role.chapter; chapter > 0; --chapter) {
    const Prospect here = prospect(world, role, chapter);
    const int64_t gain = int64_t{3600} * here.experience / secondsABattle(world, chapter, Away);
    if (gain > most) {
      most = gain;
      best = chapter;
    }
    if (here.isBearable()) break;
  }
  return best;
}

void welcomeBack(Session& session) {
  constexpr int64_t kWorthTelling = 3600, kMost = 12 * 3600;  // seconds
  World& world = session.world;
  Role& role = *session.role;
  StageSweep& sweep = role.state<StageSweep>();
  if (sweep.mission && !sweep.since) sweep.since = world.now();

  if (role.lastBattle == 0) return;
  const int64_t away = (world.now() - role.lastBattle) / 1000;
  if (away < secondsABattle(world, 1, Away))
    return;  // after a short cut nobody has to simulateFight hundreds of battles
  const int chapter = chapterOfAbsence(world, role);
  const int64_t seconds = std::min(away, kMost), battles = seconds / secondsABattle(world, chapter, Away);
  if (battles <= 0) return;
  role.lastBattle = world.now() - 1000 * battleInterval(world, role.chapter);  // the next one may begin at once
  const bool isTold = away >= kWorthTelling;
  const Counted counted = fightOn(session, chapter, battles, isTold);
  sendGains(session, counted.rewards.things);
  report(session, counted.rewards);
  if (!isTold) return;
  role.chapters[chapter] = counted.record;  // says more of the heroes of today than what was long ago
  sendResult(session, chapter, counted, seconds);
}

void describe(const World& world, const Role& role, Record& record) {
  const StageSweep& sweep = role.state<StageSweep>();
  record.set<uint32_t>(163, sweep.left(world));
  record.set<uint16_t>(167, static_cast<uint16_t>(sweep.mission));
  record.set<uint16_t>(169, static_cast<uint16_t>(sweep.battles));
  const int64_t since = role.state<Recovery>().since;
  const int64_t left = since ? std::clamp<int64_t>(since + kRecovery - world.now(), 0, kRecovery) : kRecovery;
  record.set<uint32_t>(171, static_cast<uint32_t>(left / 1000));
}

const AddArea sweeps({
    .requestHandlers = {{8, 7, start}, {8, 8, endSweep}},
    .fillPlayerRecord = describe,
    .onLogin = welcomeBack,
    .onDayStart =
        [](World&, Role& role) {
          role.quickBattles = 0;
          role.state<SweptToday>() = {};
        },
    .everySecond = recover,
});

}  // namespace
}  // namespace peer
