#include "Classes/UI/Hub/Rewards.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <vector>

#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum Kind { Level = 1, Chapters = 2, Partners = 3, Equipment = 4, ArenaRank = 10 };

}  // namespace

// Each kind of task counts its targets in steps of its own.
std::optional<TaskState> stateOf(const SMainLineRewardBaseData& task) {
  if (task.kind == ArenaRank) {
    const auto* target = std::ranges::find(g_szPKTargetArray, task.target);
    if (target == std::end(g_szPKTargetArray)) return std::nullopt;
    const GameNet::_SRankTarget& record = g_player.rankTargets[static_cast<size_t>(target - g_szPKTargetArray)];
    return TaskState{record.rank != 0, record.claimed != 0};
  }
  int bit = 0;
  switch (task.kind) {
    case Level:
      bit = (task.target - 1) / 3 - 1;
      break;
    case Chapters:
    case Partners:
      bit = task.target - 1;
      break;
    case Equipment:
      bit = task.target / 10 - 1;
      break;
    default:
      return std::nullopt;
  }
  const Data::PlayerNumbers::TaskMask& mask = g_player.mainTasks[static_cast<size_t>(task.kind - 1)];
  if (bit < 0) return std::nullopt;
  bit = std::min(bit, 31);  // the last one stands for all behind it
  return TaskState{(mask.reached >> bit & 1) != 0, (mask.claimed >> bit & 1) != 0};
}

namespace {

// Of the month; bit 63 stands for today.
bool canSignIn() {
  constexpr uint64_t kToday = uint64_t{1} << 63, kWholeMonth = 0x3FFFFFFF;
  return !(g_player.loginRewards & kToday) && g_player.loginRewards != kWholeMonth;
}

}  // namespace

int updateMainLineRewardNum() {
  const auto& tasks = tables().mainLineRewardBaseData;
  std::vector<int32_t> claimable, pending;
  std::set<int32_t> kinds;
  for (const int32_t id : g_MainLineRewardAllID) {
    const SMainLineRewardBaseData* task = tasks.GetMainLineRewardBaseDataByID(id);
    if (!task || g_player.level < task->level || kinds.contains(task->kind)) continue;
    const auto state = stateOf(*task);
    if (!state || state->claimed) continue;
    kinds.insert(task->kind);
    (state->reached ? claimable : pending).push_back(id);
  }
  std::ranges::copy(pending, std::ranges::copy(claimable, g_MainLineRewardID.begin()).out);
  Data::g_events.cMainLineRewardLen = static_cast<uint8_t>(claimable.size() + pending.size());
  return static_cast<int>(claimable.size());
}

const SMainLineRewardBaseData* nextClearance() {
  return tables().mainLineRewardBaseData.find(g_player.clearanceClaimed + g_MapTaskBeginIndex + 1);
}
bool canClaimClearance() { return g_player.clearanceClaimed < g_player.clearanceReached && nextClearance(); }

bool hasWelfare() {
  const auto& events = Data::g_events;
  constexpr size_t kNeverOffered = 18;
  const auto waits = [&](size_t task) {
    if (task == kNeverOffered) return false;
    const auto* row = tables().welfareInfoData.getWelfareDetailInfo(static_cast<uint32_t>(task + 1));
    return row && !events.isReceiveReward[task] && events.finishCount[task] >= row->times;
  };
  return !events.IsSigned || std::ranges::any_of(std::views::iota(size_t{0}, events.finishCount.size()), waits);
}

bool hasGifts() {
  const auto canTakeShare = [](uint16_t card) { return card >= 1 && card <= 255; };  // active, and none taken today
  const int waiting = canSignIn() + updateMainLineRewardNum();
  Logger::LogInfo("****************:%d", waiting);
  return waiting >= 2 || std::ranges::any_of(g_player.vipCards, canTakeShare) || canClaimClearance() ||
         (g_player.supremacyCard & 3) == 1 || (g_player.vipLevel > 0 && g_player.isDailyVipRewardClaimed == 0);
}

}  // namespace Halvorn
