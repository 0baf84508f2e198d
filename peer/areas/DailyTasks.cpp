// Daily tasks and vitality. Both count the player's daily actions, such as won battles or purchases (see DailyAction).
//
// A daily task asks the player to do an action a certain number of times, and has a reward. Some actions also bring
// points of *vitality*. When the player has enough points, he can open chests. At the end of the day, he gets by mail
// the rewards that he has earned, but not claimed.
#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"
#include "peer/areas/Tasks.h"

namespace peer {
namespace {

// Sub ids of main id 2.
enum DailyTaskMessage : uint8_t { PageOpened = 53, TaskList = 65, ClaimTask = 66, TaskProgress = 80 };
// Sub ids of main id 14.
enum VitalityMessage : uint8_t { ActionCount = 1, OpenChest = 2 };

// Number of daily tasks. The id of a task is also the number of the DailyAction that the task counts.
constexpr int kDailyTasks = 21;

// Returns how often an action was done, as a single byte in messages. The result is at most 127, because clients read
// only seven bits of this byte in the player record.
uint8_t cappedCount(int times) {
  constexpr int kMaxCount = 127;
  return static_cast<uint8_t>(std::min(times, kMaxCount));
}

// Returns how often the player has done an action today. `action` is a DailyAction.
int timesDone(const Role& role, int action) {
  const auto found = role.deeds.find(action);
  return found == role.deeds.end() ? 0 : found->second;
}

// --- Daily tasks ---

// DataTask: the daily tasks. `Times` is how often the player must do the action.
namespace DailyTaskColumn {
enum : size_t { Id = 0, Times = 3, Reward = 5 };
}

bool isDone(const Role& role, const Row& task) {
  return timesDone(role, task.number(DailyTaskColumn::Id)) >= task.number(DailyTaskColumn::Times);
}

bool isClaimed(const Role& role, int taskId) {
  const std::vector<int>& claimed = role.state<Tasks>().claimed;
  return std::ranges::find(claimed, taskId) != claimed.end();
}

void sendTaskList(Session& session) {
  const Role& role = *session.role;
  Body body;
  body.u8(kDailyTasks);
  for (int taskId = 1; taskId <= kDailyTasks; ++taskId) {
    body.i32(timesDone(role, taskId)).u8(isClaimed(role, taskId));
  }
  session.send(2, TaskList, body);
}

void claimTask(Session& session, Reader& request) {
  Role& role = *session.role;
  const int taskId = request.u8();
  const Table& tasks = session.world.tables["DataTask"];
  const Row& task = tasks[taskId];
  Transaction transaction(session);
  transaction.require(tasks.has(taskId) && isDone(role, task), Refusal::NotPossible);
  transaction.require(!isClaimed(role, taskId), Refusal::DoneForToday);
  transaction.addReward(thingAt(task, DailyTaskColumn::Reward)).sendStatsLater();
  if (!transaction.commit()) return;

  role.state<Tasks>().claimed.push_back(taskId);
  transaction.sendBalances();
  session.send(2, ClaimTask, rewardRecord(transaction.gains().front()));
}

// --- Vitality ---

// Vitality: the points for daily actions. The player gets the points of a row when he has done its action `Times`
// times, but only if his level is between `MinLevel` and `MaxLevel`.
namespace VitalityColumn {
enum : size_t { Points = 2, MinLevel = 3, MaxLevel = 4, Times = 5, DailyAction = 6 };
}

// VitalityReward: the chests. Each requires a number of points, and contains up to five things.
namespace ChestColumn {
enum : size_t { Points = 1, Rewards = 2 };
}

// Returns whether the player has earned the points in a row of the table Vitality.
bool hasEarnedPoints(const Role& role, const Row& row) {
  const bool isForHisLevel =
      role.level >= row.number(VitalityColumn::MinLevel) && role.level <= row.number(VitalityColumn::MaxLevel);
  const int times = timesDone(role, row.number(VitalityColumn::DailyAction));
  return isForHisLevel && times >= row.number(VitalityColumn::Times);
}

// Returns the points of vitality that the player has earned today.
int vitality(const World& world, const Role& role) {
  int points = 0;
  for (const Row& row : world.tables["Vitality"]) {
    if (hasEarnedPoints(role, row)) points += row.number(VitalityColumn::Points);
  }
  return points;
}

// Returns the bit of a chest in Tasks::chests. Chests require 10, 20, 30 points and so on.
uint64_t chestBit(const Row& chest) {
  const int number = std::max(chest.number(ChestColumn::Points) / 10, 1);
  return uint64_t{1} << (number - 1);
}

bool isOpened(const Role& role, const Row& chest) { return (role.state<Tasks>().chests & chestBit(chest)) != 0; }

std::vector<Thing> contentOf(const Row& chest) {
  constexpr size_t kMaxThings = 5;
  return thingsAt(chest, ChestColumn::Rewards, kMaxThings);
}

// Sends the objects in an opened chest. The currencies arrive with the new balances.
void sendChestContent(Session& session, const std::vector<Gain>& gains) {
  Body records;
  uint8_t objectCount = 0;
  for (const Gain& gain : gains) {
    const bool isObject = gain.thing.kind <= Thing::Hero;  // the higher kinds are currencies
    if (!isObject) continue;

    // A record begins with the kind of the object. This message counts the kinds from 0, and not from 1 as usual.
    const auto kindFromZero = static_cast<uint8_t>(gain.thing.kind - Thing::Item);
    const std::string fieldsAfterKind = rewardRecord(gain).bytes().substr(1);
    records.u8(kindFromZero).raw(fieldsAfterKind);
    ++objectCount;
  }
  session.send(14, OpenChest, Body().u8(objectCount).raw(records.bytes()));
}

void openChest(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const int chestId = request.u16();
  const Table& chests = world.tables["VitalityReward"];
  const Row& chest = chests[chestId];
  const bool hasEnoughPoints = vitality(world, role) >= chest.number(ChestColumn::Points);
  Transaction transaction(session);
  transaction.require(chests.has(chestId) && hasEnoughPoints, Refusal::NotPossible);
  transaction.require(!isOpened(role, chest), Refusal::DoneForToday);
  transaction.addReward(contentOf(chest)).sendStatsLater();
  if (!transaction.commit()) return;

  role.state<Tasks>().chests |= chestBit(chest);
  transaction.sendBalances();
  sendChestContent(session, transaction.gains());
}

// --- Progress, logins and new days ---

// For each action that the player has done since the last call, sends how often he has done it today, and his vitality.
void sendProgress(Session& session) {
  Role& role = *session.role;
  const auto points = static_cast<uint16_t>(vitality(session.world, role));
  for (const auto& [action, times] : role.deeds) {
    int& timesSent = role.state<Tasks>().told[action];
    if (timesSent == times) continue;
    timesSent = times;

    const bool hasDailyTask = action <= kDailyTasks;  // then the action's number is also the task's id
    if (hasDailyTask) {
      const auto taskIndex = static_cast<uint16_t>(action - 1);
      session.send(2, TaskProgress, Body().u16(taskIndex).i32(times).u8(isClaimed(role, action)));
    }
    session.send(14, ActionCount, Body().u8(static_cast<uint8_t>(action)).u8(cappedCount(times)).u16(points));
  }
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kVitality = 230, kActionCounts = 232, kOpenedChests = 332;  // offsets in the record
  record.set<uint16_t>(kVitality, static_cast<uint16_t>(vitality(world, role)));
  record.set<uint64_t>(kOpenedChests, role.state<Tasks>().chests);

  // The record has a byte for each action from 1 to 100.
  constexpr int kMaxActions = 100;
  for (const auto& [action, times] : role.deeds) {
    if (action < 1 || action > kMaxActions) continue;
    const auto index = static_cast<size_t>(action - 1);
    record.set<uint8_t>(kActionCounts + index, cappedCount(times));
  }
}

void onLogin(Session& session) {
  Role& role = *session.role;
  role.state<Tasks>().told = role.deeds;  // the client has just received them in the player record
  sendTaskList(session);
}

// Mails the player the rewards that he has earned today, but not claimed.
void mailRewards(World& world, Role& role) {
  std::vector<Thing> things;
  for (const Row& task : world.tables["DataTask"]) {
    const bool canClaim = isDone(role, task) && !isClaimed(role, task.number(DailyTaskColumn::Id));
    if (canClaim) things.push_back(thingAt(task, DailyTaskColumn::Reward));
  }
  const int points = vitality(world, role);
  for (const Row& chest : world.tables["VitalityReward"]) {
    const bool canOpen = points >= chest.number(ChestColumn::Points) && !isOpened(role, chest);
    if (canOpen) std::ranges::copy(contentOf(chest), std::back_inserter(things));
  }
  if (things.empty()) return;

  sendMail(world, role,
           {.title = "每日任务奖励",
            .text = "你做完的任务和攒满的活力还有奖励没有领取，随信附上。",
            .things = std::move(things)});
}

void onDayStart(World&, Role& role) {
  Tasks& tasks = role.state<Tasks>();
  tasks.claimed.clear();
  tasks.told.clear();
  tasks.chests = 0;
}

// Ignores a message that the client sends when the player goes from the list of tasks to the page for one of them.
void ignorePageOpened(Session&, Reader&) {}

const AddArea dailyTasks({
    .requestHandlers = {{2, PageOpened, ignorePageOpened}, {2, ClaimTask, claimTask}, {14, OpenChest, openChest}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = onLogin,
    .onDayEnd = mailRewards,
    .onDayStart = onDayStart,
    .sendNewDay = sendTaskList,
    .sendProgress = sendProgress,
});

}  // namespace
}  // namespace peer
