// The tasks of the main line: goals for weeks and months, each with a reward that the player can claim once.
//
// A task asks for a level, for chapters, for partners in the lineup, for an enhanced piece of equipment, or for a rank
// in the arena. The player *reaches* the task when he has this. The task stays reached, even if he loses it again.
#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"
#include "peer/areas/Tasks.h"

namespace peer {
namespace {

// Sub ids of main id 14.
enum MainTaskMessage : uint8_t { TaskReached = 3, ClaimTask = 4 };

// Task: the tasks of the main line. Each has up to five rewards.
namespace TaskColumn {
enum : size_t { Kind = 2, Target = 3, Rewards = 5 };
}

// The kinds of tasks. The comments say what the target of a task is.
enum TaskKind {
  PlayerLevel = 1,       // level
  PassedChapters = 2,    // number of chapters
  PartnersInLineup = 3,  // number of partners
  Enhancement = 4,       // enhancement of any piece
  ArenaRank = 10,        // worst rank that suffices
  OpenChapter = 11,      // chapter
};

// --- Numbers and masks of tasks ---
//
// Messages identify a task by its kind and its number. The tasks of each of the first four kinds are numbered from 1,
// in the order of their targets, and a mask has a bit for each of them. For all other kinds, the number of a task is
// its target.

// Masks of tasks, one for each kind from 1 to 9. Only the kinds 1 to 4 use theirs, but the player record has nine.
using TaskMasks = std::array<uint32_t, 9>;
constexpr int kMaskBits = 32;

size_t maskIndex(int kind) { return static_cast<size_t>(kind - 1); }

bool hasMask(int kind) { return kind >= PlayerLevel && kind <= Enhancement; }

// Returns the number of a task in messages. Returns 0 if its kind has a mask, but the mask has no bit for the task.
int taskNumber(int kind, int target) {
  if (!hasMask(kind)) return target;

  int number = target;
  if (kind == PlayerLevel) number = (target - 1) / 3;  // level 4 is task 1, level 7 is task 2, and so on
  if (kind == Enhancement) number = target / 10;       // enhancement 10 is task 1, 20 is task 2, and so on
  const bool hasBit = number >= 1 && number <= kMaskBits;
  return hasBit ? number : 0;
}

uint32_t taskBit(int number) { return 1u << (number - 1); }

// --- Reached tasks ---

int highestEnhancement(const Role& role) {
  int highest = 0;
  for (const Equipment& piece : role.equipment) {
    highest = std::max<int>(highest, piece.enhancement);
  }
  return highest;
}

int partnersInLineup(const Role& role) {
  constexpr int kLeadHeroSlot = 0;
  const auto isPartner = [](const Hero& hero) { return hero.position > kLeadHeroSlot; };
  return static_cast<int>(std::ranges::count_if(role.heroes, isPartner));
}

// Returns the role's present value for a kind of task, such as its level. The player reaches a task when this value is
// at least the task's target. Only for kinds that have a mask.
int presentValue(const Role& role, int kind) {
  switch (kind) {
    case PlayerLevel:
      return role.level;
    case PassedChapters:
      return role.highestChapter - 1;  // the highest open one isn't passed
    case PartnersInLineup:
      return partnersInLineup(role);
    case Enhancement:
      return highestEnhancement(role);
    default:
      return 0;
  }
}

// Returns the masks of all tasks that the player has reached, now or earlier.
TaskMasks reachedMasks(const World& world, const Role& role) {
  const TaskMasks& reachedEarlier = role.state<Tasks>().lineTold;
  TaskMasks reached = reachedEarlier;
  for (const Row& task : world.tables["Task"]) {
    const int kind = task.number(TaskColumn::Kind);
    const int target = task.number(TaskColumn::Target);
    const int number = taskNumber(kind, target);
    const bool hasBit = hasMask(kind) && number != 0;
    if (!hasBit) continue;
    if (presentValue(role, kind) >= target) reached[maskIndex(kind)] |= taskBit(number);
  }
  return reached;
}

// Returns the best rank in the arena that the player has ever had, or 0 if he has never had one.
uint32_t bestRank(const Role& role) {
  const uint32_t bestBefore = role.state<Tasks>().bestRank;
  const uint32_t present = role.state<Arena>().rank;
  if (bestBefore == 0) return present;
  if (present == 0) return bestBefore;
  return std::min(bestBefore, present);
}

bool isRankReached(const Role& role, int target) {
  const auto best = static_cast<int>(bestRank(role));
  return best > 0 && best <= target;
}

bool isReached(const World& world, const Role& role, int kind, int target) {
  if (kind == ArenaRank) return isRankReached(role, target);
  if (kind == OpenChapter) return role.highestChapter >= target;
  const uint32_t mask = reachedMasks(world, role)[maskIndex(kind)];
  return (mask & taskBit(taskNumber(kind, target))) != 0;
}

void sendReached(Session& session, int kind, int number) {
  session.send(14, TaskReached, Body().u8(static_cast<uint8_t>(kind)).u16(static_cast<uint16_t>(number)));
}

// Sends that the player has reached the tasks of a kind whose bits are set in `newTasks`.
void sendReachedTasks(Session& session, int kind, uint32_t newTasks) {
  for (int number = 1; number <= kMaskBits; ++number) {
    const bool isNew = (newTasks & taskBit(number)) != 0;
    if (isNew) sendReached(session, kind, number);
  }
}

// Sends the tasks that the player has reached since the last call.
void sendNewlyReached(Session& session) {
  const Role& role = *session.role;
  Tasks& tasks = session.role->state<Tasks>();
  const TaskMasks reached = reachedMasks(session.world, role);
  for (size_t i = 0; i < reached.size(); ++i) {
    const int kind = static_cast<int>(i) + 1;  // the reverse of maskIndex()
    const uint32_t newTasks = reached[i] & ~tasks.lineTold[i];
    sendReachedTasks(session, kind, newTasks);
  }
  tasks.lineTold = reached;

  // The tasks for open chapters and ranks have no masks. Only the player's best value is sent, because clients derive
  // the easier tasks from it.
  if (tasks.clearanceTold != role.highestChapter) {
    tasks.clearanceTold = role.highestChapter;
    sendReached(session, OpenChapter, role.highestChapter);
  }
  const uint32_t best = bestRank(role);
  if (tasks.bestRank != best) {
    tasks.bestRank = best;
    sendReached(session, ArenaRank, static_cast<int>(best));
  }
}

// --- Claimed rewards ---

bool isRankClaimed(const Tasks& tasks, int rank) {
  return std::ranges::find(tasks.ranksClaimed, rank) != tasks.ranksClaimed.end();
}

// Returns whether the player can claim the reward of a task, provided that he has reached it. He can claim each reward
// once, and those for open chapters only in the order of the chapters.
bool isClaimable(const Tasks& tasks, int kind, int number) {
  if (kind == OpenChapter) return number == tasks.clearanceClaimed + 1;
  if (kind == ArenaRank) return !isRankClaimed(tasks, number);
  return (tasks.lineClaimed[maskIndex(kind)] & taskBit(number)) == 0;
}

// Stores that the player has claimed the reward of a task. For open chapters, the last one suffices, because he claims
// these rewards in order.
void markClaimed(Tasks& tasks, int kind, int number) {
  if (kind == OpenChapter) {
    tasks.clearanceClaimed = number;
  } else if (kind == ArenaRank) {
    tasks.ranksClaimed.push_back(number);
  } else {
    tasks.lineClaimed[maskIndex(kind)] |= taskBit(number);
  }
}

// Sends the reply after the player has claimed the reward for a task. The reply contains the objects in the reward:
// first the records of all objects, and then the stats of the equipment among them.
void sendClaimed(Session& session, int kind, int number, const std::vector<Gain>& gains) {
  Body records;
  Body stats;
  uint8_t objectCount = 0;
  for (const Gain& gain : gains) {
    const bool isObject = gain.thing.kind <= Thing::Hero;
    if (!isObject) continue;  // sendBalances() has sent the currencies

    records.raw(rewardRecord(gain).bytes());
    if (gain.thing.kind == Thing::Equipment) stats.raw(newPieceStats(gain).bytes());
    ++objectCount;
  }

  Body reply;
  reply.u8(static_cast<uint8_t>(kind)).u16(static_cast<uint16_t>(number)).u8(objectCount);
  session.send(14, ClaimTask, reply.raw(records.bytes()).raw(stats.bytes()));
}

// Returns the table row of a task, or null.
const Row* findTask(const World& world, int kind, int target) {
  for (const Row& task : world.tables["Task"]) {
    if (task.number(TaskColumn::Kind) == kind && task.number(TaskColumn::Target) == target) return &task;
  }
  return nullptr;
}

// Handles the claim of the reward for a task, which the request identifies by its kind and its target.
void claimTask(Session& session, Reader& request) {
  constexpr size_t kMaxRewards = 5;
  const int kind = request.u8();
  const int target = request.u16();
  const Row* task = findTask(session.world, kind, target);
  const int number = taskNumber(kind, target);
  const bool isKnownKind = hasMask(kind) || kind == ArenaRank || kind == OpenChapter;
  if (!task || !isKnownKind || number == 0) return session.refuse(Refusal::NotPossible);

  Tasks& tasks = session.role->state<Tasks>();
  Transaction transaction(session);
  transaction.require(isReached(session.world, *session.role, kind, target), Refusal::NotPossible);
  transaction.require(isClaimable(tasks, kind, number), Refusal::NotPossible);
  transaction.addReward(thingsAt(*task, TaskColumn::Rewards, kMaxRewards));
  if (!transaction.commit()) return;

  markClaimed(tasks, kind, number);
  transaction.sendBalances();
  sendClaimed(session, kind, number, transaction.gains());
}

// --- The player record and logins ---

// Returns two masks for each kind of task: the claimed tasks, and the reached ones.
Body maskFields(const World& world, const Role& role) {
  const TaskMasks& claimed = role.state<Tasks>().lineClaimed;
  const TaskMasks reached = reachedMasks(world, role);
  Body fields;
  for (size_t i = 0; i < reached.size(); ++i) {
    fields.u32(claimed[i]).u32(reached[i]);
  }
  return fields;
}

// Returns two fields for each task that asks for a rank in the arena: the rank, or 0 if the player hasn't reached it,
// and whether he has claimed the reward.
Body rankFields(const World& world, const Role& role) {
  Body fields;
  for (const Row& task : world.tables["Task"]) {
    if (task.number(TaskColumn::Kind) != ArenaRank) continue;
    const int rank = task.number(TaskColumn::Target);
    const bool isClaimed = isRankClaimed(role.state<Tasks>(), rank);
    const bool wasReached = isClaimed || isRankReached(role, rank);
    fields.u16(static_cast<uint16_t>(wasReached ? rank : 0)).u8(isClaimed);
  }
  return fields;
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kMasks = 341, kRanks = 417, kOpenChapter = 477, kClaimedChapter = 479;  // offsets in the record
  const Tasks& tasks = role.state<Tasks>();
  record.put(kMasks, maskFields(world, role));
  record.put(kRanks, rankFields(world, role));
  record.set<uint16_t>(kOpenChapter, static_cast<uint16_t>(role.highestChapter));
  record.set<uint16_t>(kClaimedChapter, static_cast<uint16_t>(tasks.clearanceClaimed));
}

void onLogin(Session& session) {
  // The client has just received the player record, which contains all reached tasks. So none of them is new to it.
  Tasks& tasks = session.role->state<Tasks>();
  tasks.lineTold = reachedMasks(session.world, *session.role);
  tasks.clearanceTold = session.role->highestChapter;
  tasks.bestRank = bestRank(*session.role);
}

const AddArea mainTasks({
    .requestHandlers = {{14, ClaimTask, claimTask}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = onLogin,
    .sendProgress = sendNewlyReached,
});

}  // namespace
}  // namespace peer
