// The tasks of the main line: goals for weeks and months, each with a reward that the player can claim once.
//
// They ask for a level, for chapters, for partners in the lineup, for an enhanced piece of equipment, or for a rank in
// the arena. The player reaches a task when he has what it asks for. It stays reached even if he later loses this.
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

// The kinds of tasks. The kind decides what the target of a task means.
enum TaskKind {
  PlayerLevel = 1,
  PassedChapters = 2,    // number of chapters
  PartnersInLineup = 3,  // number of partners
  Enhancement = 4,       // enhancement of any piece of equipment
  ArenaRank = 10,        // this rank or a better one
  OpenChapter = 11,      // number of the chapter
};

// --- Numbers and masks ---
//
// Messages identify a task by its kind and its number. The tasks of each of the first four kinds are numbered from 1,
// in the order of their targets, and a bit mask has a bit for each of them. The number of any other task is its target.

// A mask for each kind, by TaskKind - 1. Only the first four are used, but clients expect nine.
using TaskMasks = std::array<uint32_t, 9>;
constexpr int kMaskBits = 32;

size_t maskIndex(int kind) { return static_cast<size_t>(kind - 1); }

bool hasMask(int kind) { return kind >= PlayerLevel && kind <= Enhancement; }

// Returns the number of a task. Returns 0 if it belongs to a kind with a mask, but the mask has no bit for it.
int taskNumber(int kind, int target) {
  if (!hasMask(kind)) return target;
  int number = target;
  if (kind == PlayerLevel) number = (target - 1) / 3;  // the levels are 4, 7, 10 and so on
  if (kind == Enhancement) number = target / 10;       // the enhancements are 10, 20, 30 and so on
  return number >= 1 && number <= kMaskBits ? number : 0;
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
  TaskMasks masks = role.state<Tasks>().lineTold;  // reached earlier
  for (const Row& task : world.tables["Task"]) {
    const int kind = task.number(TaskColumn::Kind);
    const int target = task.number(TaskColumn::Target);
    const int number = taskNumber(kind, target);
    if (!hasMask(kind) || number == 0) continue;
    if (presentValue(role, kind) >= target) masks[maskIndex(kind)] |= taskBit(number);
  }
  return masks;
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
  const TaskMasks masks = reachedMasks(session.world, role);
  for (size_t i = 0; i < masks.size(); ++i) {
    const int kind = static_cast<int>(i) + 1;
    sendReachedTasks(session, kind, masks[i] & ~tasks.lineTold[i]);
  }
  tasks.lineTold = masks;

  // For open chapters and ranks, only the best value is sent. Clients derive the easier tasks from it.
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

void markClaimed(Tasks& tasks, int kind, int number) {
  if (kind == OpenChapter) {
    tasks.clearanceClaimed = number;
  } else if (kind == ArenaRank) {
    tasks.ranksClaimed.push_back(number);
  } else {
    tasks.lineClaimed[maskIndex(kind)] |= taskBit(number);
  }
}

// Sends the reply after the player has claimed the reward for a task. It contains the objects in the reward: first the
// records of all objects, and then the random attributes of all equipment among them.
void sendClaimed(Session& session, int kind, int number, const std::vector<Gain>& gains) {
  Body records;
  Body attributes;
  uint8_t count = 0;
  for (const Gain& gain : gains) {
    const bool isObject = gain.thing.kind <= Thing::Hero;
    if (!isObject) continue;  // sendBalances() has sent the currencies

    records.raw(rewardRecord(gain).bytes());
    if (gain.thing.kind == Thing::Equipment) attributes.raw(newPieceStats(gain).bytes());
    ++count;
  }

  Body reply;
  reply.u8(static_cast<uint8_t>(kind)).u16(static_cast<uint16_t>(number)).u8(count);
  session.send(14, ClaimTask, reply.raw(records.bytes()).raw(attributes.bytes()));
}

void claimTask(Session& session, Reader& request) {
  constexpr size_t kMaxRewards = 5;
  const int kind = request.u8();
  const int target = request.u16();
  const Table& table = session.world.tables["Task"];
  const auto task = std::ranges::find_if(table, [&](const Row& row) {
    return row.number(TaskColumn::Kind) == kind && row.number(TaskColumn::Target) == target;
  });
  const int number = taskNumber(kind, target);
  const bool isKnownKind = hasMask(kind) || kind == ArenaRank || kind == OpenChapter;
  const bool isKnown = task != table.end() && isKnownKind && number != 0;
  if (!isKnown) return session.refuse(Refusal::NotPossible);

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

// --- Events ---

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kMasks = 341, kMaskPairSize = 8;
  constexpr size_t kRanks = 417, kRankSize = 3;
  constexpr size_t kOpenChapter = 477, kClaimedChapter = 479;

  // For each kind: the claimed tasks, and the reached ones.
  const Tasks& tasks = role.state<Tasks>();
  const TaskMasks reached = reachedMasks(world, role);
  for (size_t i = 0; i < reached.size(); ++i) {
    const size_t offset = kMasks + kMaskPairSize * i;
    record.put(offset, Body().u32(tasks.lineClaimed[i]).u32(reached[i]));
  }

  // For each task that asks for a rank: the rank, but only if the player has reached it, and whether its reward is
  // claimed.
  size_t offset = kRanks;
  for (const Row& task : world.tables["Task"]) {
    if (task.number(TaskColumn::Kind) != ArenaRank) continue;
    const int target = task.number(TaskColumn::Target);
    const bool isClaimed = isRankClaimed(tasks, target);
    const bool wasReached = isClaimed || isRankReached(role, target);
    const int targetIfReached = wasReached ? target : 0;
    record.put(offset, Body().u16(static_cast<uint16_t>(targetIfReached)).u8(isClaimed));
    offset += kRankSize;
  }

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
