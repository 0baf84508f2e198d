#include "Classes/UI/Hub/Rewards.h"

#include <algorithm>
#include <set>
#include <vector>

#include "Classes/Core/Bits.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/DailyTasks.h"

namespace Halvorn {
namespace {

using Data::g_player;

// --- Tasks of the main line ---

// Kinds of tasks, as in SMainLineRewardBaseData::kind.
enum TaskKind { Level = 1, Chapters = 2, Partners = 3, Enhancement = 4, ArenaRank = 10 };

std::optional<TaskState> arenaTaskState(int32_t targetRank) {
  const auto* target = std::ranges::find(g_szPKTargetArray, targetRank);
  if (target == std::end(g_szPKTargetArray)) return std::nullopt;

  // The server's records have the same order as the targets.
  const auto index = static_cast<size_t>(target - g_szPKTargetArray);
  const GameNet::_SRankTarget& record = g_player.rankTargets[index];
  return TaskState{.reached = record.rank != 0, .claimed = record.claimed != 0};
}

// The server reports the tasks of each kind in two masks, with one bit for each target. Returns the bit of a task, or
// nothing if its kind has no masks or its target is too low.
std::optional<int> maskBitOf(const SMainLineRewardBaseData& task) {
  constexpr int kHighestBit = 31;
  int targetNumber = 0;  // the first target of each kind is number 1
  switch (task.kind) {
    case Level:  // the targets are the levels 4, 7, 10 and so on
      targetNumber = (task.target - 1) / 3;
      break;
    case Chapters:
    case Partners:
      targetNumber = task.target;
      break;
    case Enhancement:  // the targets are 10, 20, 30 and so on
      targetNumber = task.target / 10;
      break;
    default:
      return std::nullopt;
  }
  if (targetNumber < 1) return std::nullopt;
  return std::min(targetNumber - 1, kHighestBit);  // all later targets share the highest bit
}

}  // namespace

std::optional<TaskState> findTaskState(const SMainLineRewardBaseData& task) {
  if (task.kind == ArenaRank) return arenaTaskState(task.target);

  const std::optional<int> bit = maskBitOf(task);
  if (!bit) return std::nullopt;
  const Data::PlayerNumbers::TaskMask& masks = g_player.mainTasks[static_cast<size_t>(task.kind - 1)];
  const uint32_t taskBit = uint32_t{1} << *bit;
  return TaskState{.reached = (masks.reached & taskBit) != 0, .claimed = (masks.claimed & taskBit) != 0};
}

int updateMainLineRewardNum() {
  std::vector<int32_t> claimableTasks;
  std::vector<int32_t> unreachedTasks;
  std::set<int32_t> offeredKinds;
  for (const int32_t id : g_MainLineRewardAllID) {
    const auto* task = tables().mainLineRewardBaseData.GetMainLineRewardBaseDataByID(id);
    if (!task || g_player.level < task->level) continue;
    const bool isKindOffered = offeredKinds.contains(task->kind);
    if (isKindOffered) continue;
    const std::optional<TaskState> state = findTaskState(*task);
    if (!state || state->claimed) continue;

    offeredKinds.insert(task->kind);
    auto& tasks = state->reached ? claimableTasks : unreachedTasks;
    tasks.push_back(id);
  }

  std::vector<int32_t> offeredTasks = claimableTasks;
  offeredTasks.insert(offeredTasks.end(), unreachedTasks.begin(), unreachedTasks.end());
  std::ranges::copy(offeredTasks, g_MainLineRewardID.begin());
  Data::g_events.cMainLineRewardLen = static_cast<uint8_t>(offeredTasks.size());
  return static_cast<int>(claimableTasks.size());
}

const SMainLineRewardBaseData* findNextClearanceTask() {
  const int nextChapter = g_player.clearanceClaimed + 1;
  const int taskId = g_MapTaskBeginIndex + nextChapter;
  return tables().mainLineRewardBaseData.find(taskId);
}

bool canClaimClearanceReward() {
  const bool isReached = g_player.clearanceClaimed < g_player.clearanceReached;
  return isReached && findNextClearanceTask();
}

// --- Markers on the hub ---

bool hasUnclaimedWelfare() {
  const Data::EventsState& events = Data::g_events;
  if (!events.IsSigned) return true;

  for (int task = 0; task < DailyTask::Count; ++task) {
    if (task == DailyTask::Unused) continue;
    const bool isFinished = findDailyTaskRow(task) && isDailyTaskFinished(task);
    const bool isClaimed = events.isReceiveReward[static_cast<size_t>(task)] != 0;
    if (isFinished && !isClaimed) return true;
  }
  return false;
}

bool hasUnclaimedSevenDaysGift() {
  constexpr int kLowestLevel = 5;
  constexpr int kGifts = 7;
  if (g_player.level < kLowestLevel) return false;

  const int signInDays = Data::g_events.crazyDays;
  const uint8_t claimedGifts = Data::g_events.crazyRewardFlag;
  for (int gift = 0; gift < std::min(signInDays, kGifts); ++gift) {
    const bool isClaimed = isBitSet(claimedGifts, gift);
    if (!isClaimed) return true;
  }
  return false;
}

bool hasUnclaimedVitalityChest() {
  const auto isClaimable = [](const VitalityRewardData& chest) {
    const bool isReached = g_player.vitality >= chest.points;
    return isReached && !g_player.IsGetVitalityReward(static_cast<uint16_t>(chest.points));
  };
  return std::ranges::any_of(tables().vitalityRewardData.rows(), isClaimable);
}

namespace {

// Returns whether the player can claim a reward for signing in today.
bool canClaimLoginReward() {
  constexpr uint64_t kClaimedToday = uint64_t{1} << 63;
  constexpr uint64_t kClaimedOnAllDays = 0x3FFFFFFF;  // 30 days
  const bool isClaimedToday = (g_player.loginRewards & kClaimedToday) != 0;
  return !isClaimedToday && g_player.loginRewards != kClaimedOnAllDays;
}

// Returns whether the player can claim today's ingots for a month card or week card. The low byte of `card` is the
// number of days left. The high byte isn't 0 if today's ingots are claimed.
bool canClaimCardIngots(uint16_t card) {
  const int daysLeft = card & 0xFF;
  const bool isClaimedToday = card >> 8 != 0;
  return daysLeft > 0 && !isClaimedToday;
}

bool canClaimSupremeCardIngots() {
  constexpr uint8_t kOwned = 1;
  constexpr uint8_t kClaimedToday = 2;
  const bool isOwned = (g_player.supremeCard & kOwned) != 0;
  const bool isClaimedToday = (g_player.supremeCard & kClaimedToday) != 0;
  return isOwned && !isClaimedToday;
}

}  // namespace

bool shouldMarkGifts() {
  constexpr int kEnoughForMarker = 2;
  const int loginRewards = canClaimLoginReward() ? 1 : 0;
  const int mainLineRewards = updateMainLineRewardNum();
  const int claimable = loginRewards + mainLineRewards;
  Logger::LogInfo("****************:%d", claimable);
  if (claimable >= kEnoughForMarker) return true;

  const bool hasCardIngots = std::ranges::any_of(g_player.vipCards, canClaimCardIngots) || canClaimSupremeCardIngots();
  const bool canClaimVipReward = g_player.vipLevel > 0 && !g_player.isDailyVipRewardClaimed;
  return hasCardIngots || canClaimVipReward || canClaimClearanceReward();
}

}  // namespace Halvorn
