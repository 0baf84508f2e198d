// What is counted: the tasks of the day, vitality, and the long way of the main line.
#include <algorithm>
#include <array>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

constexpr int kDailyTasks = 21;

struct Tasks {
  static constexpr const char* kName = "tasks";
  // Of today.
  std::vector<int> claimed;  // daily tasks, from 1
  uint64_t chests = 0;       // of vitality: bit n for the one at 10 * (n + 1) points
  std::map<int, int> told;   // how often each deed was done, as the client knows it
  // The main line, by kind of task from 1: what is claimed, and what the client knows to be reached.
  std::array<uint32_t, 9> lineClaimed{}, lineTold{};
  int clearanceClaimed = 0, clearanceTold = 0;
  uint32_t bestRank = 0;  // in the arena, as the client knows it
  std::vector<int> ranksClaimed;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Tasks, claimed, chests, told, lineClaimed, lineTold, clearanceClaimed,
                                              clearanceTold, bestRank, ranksClaimed)
};

int timesDone(const Role& role, int deed) {
  const auto found = role.deeds.find(deed);
  return found == role.deeds.end() ? 0 : found->second;
}

// --- The tasks of the day ---

bool isClaimed(const Role& role, int task) {
  const auto& claimed = role.state<Tasks>().claimed;
  return std::ranges::find(claimed, task) != claimed.end();
}

void sendDailyTasks(Session& session) {
  const Role& role = *session.role;
  Body body;
  body.u8(kDailyTasks);
  for (int task = 1; task <= kDailyTasks; ++task) {
    body.i32(timesDone(role, task)).u8(isClaimed(role, task));
  }
  session.send(2, 65, body);
}

namespace DailyTaskColumn {
enum : size_t { Id = 0, Times = 3, Reward = 5 };
}

bool isDone(const Role& role, const Row& task) {
  return timesDone(role, task.number(DailyTaskColumn::Id)) >= task.number(DailyTaskColumn::Times);
}

void claimDailyTask(Session& session, Reader& request) {
  const int task = request.u8();
  Role& role = *session.role;
  const Table& tasks = session.world.tables["DataTask"];
  const Row& row = tasks[task];
  Transaction transaction(session);
  transaction.require(tasks.has(task) && isDone(role, row), Refusal::NotPossible);
  transaction.require(!isClaimed(role, task), Refusal::DoneForToday)
      .addReward(thingAt(row, DailyTaskColumn::Reward))
      .withoutStats();
  if (!transaction.commit()) return;
  role.state<Tasks>().claimed.push_back(task);
  transaction.sendBalances();
  session.send(2, 66, reward(transaction.gains().front()));
}

// --- Vitality: events give points, points open chests ---

namespace VitalityColumn {
enum : size_t { Points = 2, MinLevel = 3, MaxLevel = 4, Times = 5, DailyAction = 6 };
}
namespace ChestColumn {
enum : size_t { Points = 1, Rewards = 2 };
}

int vitality(const World& world, const Role& role) {
  int points = 0;
  for (const Row& event : world.tables["Vitality"]) {
    const bool isOpen =
        role.level >= event.number(VitalityColumn::MinLevel) && role.level <= event.number(VitalityColumn::MaxLevel);
    if (isOpen && timesDone(role, event.number(VitalityColumn::DailyAction)) >= event.number(VitalityColumn::Times)) {
      points += event.number(VitalityColumn::Points);
    }
  }
  return points;
}

uint64_t markOf(const Row& chest) { return uint64_t{1} << (std::max(chest.number(ChestColumn::Points) / 10, 1) - 1); }

std::vector<Thing> thingsIn(const Row& chest) { return thingsAt(chest, ChestColumn::Rewards, 5); }

void openChest(Session& session, Reader& request) {
  const int chest = request.u16();
  Role& role = *session.role;
  const Table& chests = session.world.tables["VitalityReward"];
  const Row& row = chests[chest];
  uint64_t& opened = role.state<Tasks>().chests;
  const uint64_t mark = markOf(row);
  Transaction transaction(session);
  transaction.require(chests.has(chest) && vitality(session.world, role) >= row.number(ChestColumn::Points),
                      Refusal::NotPossible);
  transaction.require(!(opened & mark), Refusal::DoneForToday).withoutStats();
  transaction.addReward(thingsIn(row));
  if (!transaction.commit()) return;
  opened |= mark;
  transaction.sendBalances();
  Body records;
  uint8_t count = 0;
  for (const Gain& gain : transaction.gains()) {
    if (gain.thing.kind > Thing::Hero) continue;
    std::string record = reward(gain).bytes();
    --record.front();  // here the kinds begin with items at 0
    records.raw(record);
    ++count;
  }
  session.send(14, 2, Body().u8(count).raw(records.bytes()));
}

// --- The main line ---

namespace TaskColumn {
enum : size_t { Kind = 2, Target = 3, Rewards = 5 };
}

enum Kind { Level = 1, Chapters, Partners, Equipment, ArenaRank = 10, Clearance };

int reached(const Role& role, int kind) {
  const auto enhancement = [](const peer::Equipment& piece) { return piece.enhancement; };
  switch (kind) {
    case Level:
      return role.level;
    case Chapters:
      return role.highestChapter - 1;
    case Partners:
      return static_cast<int>(std::ranges::count_if(role.heroes, [](const Hero& hero) { return hero.position > 0; }));
    case Equipment:
      return role.equipment.empty() ? 0 : std::ranges::max(role.equipment, {}, enhancement).enhancement;
    case Clearance:
      return role.highestChapter;
    default:
      return 0;
  }
}

// The best place that the player has ever had in the arena; 0 for none.
uint32_t bestRank(const Role& role) {
  const uint32_t before = role.state<Tasks>().bestRank, now = role.state<Arena>().rank;
  return before == 0 || now == 0 ? std::max(before, now) : std::min(before, now);
}

// Clients number the tasks of most kinds; 0 for a target that has no number.
int numberOf(int kind, int target) {
  if (kind == ArenaRank || kind == Clearance) return target;
  const int number = kind == Level ? (target - 1) / 3 : kind == Equipment ? target / 10 : target;
  return number >= 1 && number <= 32 ? number : 0;
}

// What has been reached stays so, whatever becomes of the piece or the partner.
std::array<uint32_t, 9> reachedTasks(const World& world, const Role& role) {
  std::array<uint32_t, 9> masks = role.state<Tasks>().lineTold;
  for (const Row& task : world.tables["Task"]) {
    const int kind = task.number(TaskColumn::Kind), number = numberOf(kind, task.number(TaskColumn::Target));
    if (kind >= Level && kind <= Equipment && number && reached(role, kind) >= task.number(TaskColumn::Target)) {
      masks[static_cast<size_t>(kind - 1)] |= 1u << (number - 1);
    }
  }
  return masks;
}

bool isReached(const World& world, const Role& role, int kind, int target) {
  if (kind == Clearance) return reached(role, kind) >= target;
  if (kind != ArenaRank) {
    return reachedTasks(world, role)[static_cast<size_t>(kind - 1)] >> (numberOf(kind, target) - 1) & 1;
  }
  const auto best = static_cast<int>(bestRank(role));
  return best > 0 && best <= target;
}

// The record of the role has told of all that is counted.
void login(Session& session) {
  Tasks& tasks = session.role->state<Tasks>();
  tasks.told = session.role->deeds;
  tasks.lineTold = reachedTasks(session.world, *session.role);
  tasks.clearanceTold = reached(*session.role, Clearance);
  tasks.bestRank = bestRank(*session.role);
  sendDailyTasks(session);
}

void tellReached(Session& session) {
  auto& told = session.role->state<Tasks>().lineTold;
  const auto masks = reachedTasks(session.world, *session.role);
  for (size_t kind = 0; kind < masks.size(); ++kind) {
    for (int number = 1; number <= 32; ++number) {
      if (!((masks[kind] & ~told[kind]) >> (number - 1) & 1)) continue;
      session.send(14, 3, Body().u8(static_cast<uint8_t>(kind + 1)).u16(static_cast<uint16_t>(number)));
    }
    told[kind] |= masks[kind];
  }
  const int cleared = reached(*session.role, Clearance);
  if (std::exchange(session.role->state<Tasks>().clearanceTold, cleared) != cleared) {
    session.send(14, 3, Body().u8(Clearance).u16(static_cast<uint16_t>(cleared)));
  }
  const uint32_t best = bestRank(*session.role);
  if (std::exchange(session.role->state<Tasks>().bestRank, best) != best) {
    session.send(14, 3, Body().u8(ArenaRank).u16(static_cast<uint16_t>(best)));
  }
}

// Whether the player may have what a task gives, having done it.
bool isOpen(const Tasks& tasks, int kind, int number) {
  if (kind == Clearance) return number == tasks.clearanceClaimed + 1;
  if (kind == ArenaRank) return std::ranges::find(tasks.ranksClaimed, number) == tasks.ranksClaimed.end();
  return !(tasks.lineClaimed[static_cast<size_t>(kind - 1)] >> (number - 1) & 1);
}

void markClaimed(Tasks& tasks, int kind, int number) {
  if (kind == Clearance) {
    tasks.clearanceClaimed = number;
  } else if (kind == ArenaRank) {
    tasks.ranksClaimed.push_back(number);
  } else {
    tasks.lineClaimed[static_cast<size_t>(kind - 1)] |= 1u << (number - 1);
  }
}

void claimTask(Session& session, Reader& request) {
  const int kind = request.u8(), target = request.u16();
  Tasks& tasks = session.role->state<Tasks>();
  const Table& table = session.world.tables["Task"];
  const auto task = std::ranges::find_if(table, [&](const Row& row) {
    return row.number(TaskColumn::Kind) == kind && row.number(TaskColumn::Target) == target;
  });
  const int number = numberOf(kind, target);
  const bool known =
      task != table.end() && number && ((kind >= Level && kind <= Equipment) || kind == ArenaRank || kind == Clearance);
  Transaction transaction(session);
  transaction.require(known && isReached(session.world, *session.role, kind, target), Refusal::NotPossible);
  if (known) {
    transaction.require(isOpen(tasks, kind, number), Refusal::NotPossible)
        .addReward(thingsAt(*task, TaskColumn::Rewards, 5));
  }
  if (!transaction.commit()) return;
  markClaimed(tasks, kind, number);
  transaction.sendBalances();

  // The stats of equipment follow the whole list.
  Body records, stats;
  uint8_t count = 0;
  for (const Gain& gain : transaction.gains()) {
    if (gain.thing.kind > Thing::Hero) continue;
    records.raw(reward(gain).bytes());
    stats.raw(rewardWithStats(gain).bytes().substr(reward(gain).bytes().size()));
    ++count;
  }
  Body reply;
  reply.u8(static_cast<uint8_t>(kind)).u16(static_cast<uint16_t>(number)).u8(count);
  session.send(14, 4, reply.raw(records.bytes()).raw(stats.bytes()));
}

// --- When something has been done ---

void tellProgress(Session& session) {
  Role& role = *session.role;
  auto& told = role.state<Tasks>().told;
  const auto points = static_cast<uint16_t>(vitality(session.world, role));
  for (const auto& [deed, times] : role.deeds) {
    if (std::exchange(told[deed], times) == times) continue;
    if (deed <= kDailyTasks) {
      session.send(2, 80, Body().u16(static_cast<uint16_t>(deed - 1)).i32(times).u8(isClaimed(role, deed)));
    }
    session.send(14, 1,
                 Body().u8(static_cast<uint8_t>(deed)).u8(static_cast<uint8_t>(std::min(times, 127))).u16(points));
  }
  tellReached(session);
}

// What was done and not fetched.
void mailRest(World& world, Role& role) {
  std::vector<Thing> things;
  for (const Row& task : world.tables["DataTask"]) {
    if (isDone(role, task) && !isClaimed(role, task.number(DailyTaskColumn::Id))) {
      things.push_back(thingAt(task, DailyTaskColumn::Reward));
    }
  }
  const int points = vitality(world, role);
  for (const Row& chest : world.tables["VitalityReward"]) {
    if (points < chest.number(ChestColumn::Points) || role.state<Tasks>().chests & markOf(chest)) continue;
    std::ranges::copy(thingsIn(chest), std::back_inserter(things));
  }
  if (things.empty()) return;
  sendMail(world, role,
           {.title = "每日任务奖励",
            .text = "你做完的任务和攒满的活力还有奖励没有领取，随信附上。",
            .things = std::move(things)});
}

void beginDay(World&, Role& role) {
  Tasks& tasks = role.state<Tasks>();
  tasks.claimed.clear();
  tasks.told.clear();
  tasks.chests = 0;
}

void describe(const World& world, const Role& role, Record& record) {
  constexpr int kDeeds = 100;
  const Tasks& tasks = role.state<Tasks>();
  record.set<uint16_t>(230, static_cast<uint16_t>(vitality(world, role))).set<uint64_t>(332, tasks.chests);
  for (const auto& [deed, times] : role.deeds) {
    if (deed >= 1 && deed <= kDeeds) {
      record.set<uint8_t>(231 + static_cast<size_t>(deed), static_cast<uint8_t>(std::min(times, 127)));
    }
  }
  const auto masks = reachedTasks(world, role);
  for (size_t kind = 0; kind < masks.size(); ++kind) {
    record.set<uint32_t>(341 + 8 * kind, tasks.lineClaimed[kind]).set<uint32_t>(345 + 8 * kind, masks[kind]);
  }
  size_t place = 417;  // of the ranks that tasks ask for, in their order
  for (const Row& task : world.tables["Task"]) {
    if (task.number(TaskColumn::Kind) != ArenaRank) continue;
    const int target = task.number(TaskColumn::Target);
    const bool isClaimed = !isOpen(tasks, ArenaRank, target);
    record.set<uint16_t>(place,
                         static_cast<uint16_t>(isClaimed || isReached(world, role, ArenaRank, target) ? target : 0));
    record.set<uint8_t>(place + 2, isClaimed);
    place += 3;
  }
  record.set<uint16_t>(477, static_cast<uint16_t>(reached(role, Clearance)));
  record.set<uint16_t>(479, static_cast<uint16_t>(tasks.clearanceClaimed));
}

// Somebody goes where a task is done.
void leaveForTask(Session&, Reader&) {}

const AddArea dailyTasks({
    .requestHandlers = {{2, 53, leaveForTask}, {2, 66, claimDailyTask}, {14, 2, openChest}, {14, 4, claimTask}},
    .fillPlayerRecord = describe,
    .onLogin = login,
    .onDayEnd = mailRest,
    .onDayStart = beginDay,
    .sendNewDay = sendDailyTasks,
    .afterRequest = tellProgress,
});

}  // namespace
}  // namespace peer
