#include <algorithm>
#include <ctime>
#include <functional>
#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/NewDay.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Battle/NextBattle.h"

// Messages about the idle battles of the story, daily tasks, and rewards for signing in: a part of main id 2.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t received = 272, loginRewardClaimed = 386;
}

// --- The story ---

// Handles the statistics of the idle battles in a chapter, and the chests from the current battle.
void Recv_NGL_TaskInfo(Net::Reader& in) {
  auto story = Data::CStory::ConstructStory(in.Read<SSCTaskInfo>());
  if (!story) return;
  const uint16_t chapter = story->GetId();
  if (const Data::CStory* formerStory = g_player.GetAStory(chapter)) Data::g_OldStory = formerStory->info;
  g_player.PutAStory(std::move(story));

  g_player.serverIdleChapter = static_cast<uint8_t>(chapter);
  NextBattle::onIdleChapterReceived(chapter);
  g_player.storyProcess = std::max(g_player.storyProcess, static_cast<uint8_t>(chapter));

  // The end of the battle shows and clears the chests. Further messages without chests can arrive before, for example
  // with the report of a sweep. So these chests don't replace the list.
  const uint16_t chestCount = in.U16();
  const auto chests = in.Records<_t_SOpenBoxInfo>(chestCount);
  for (const _t_SOpenBoxInfo& chest : chests) {
    useKey(chest);
  }
  Data::g_campaign.vOpenBoxs.insert(Data::g_campaign.vOpenBoxs.end(), chests.begin(), chests.end());

  // The loaded battle page starts the idle battles.
  Game::LoadInterface(Page::Battle);
}

// --- Daily tasks ---

void setTask(size_t index, int32_t count, bool isClaimed) {
  if (index >= g_events.finishCount.size()) return;
  g_events.finishCount[index] = count;
  g_events.isReceiveReward[index] = isClaimed;
}

// Handles the list of all daily tasks. The server sends it at each login and at midnight.
void Recv_NGL_DayTaskInfo(Net::Reader& in) {
  constexpr size_t kTaskRecord = 5;
  const uint8_t taskCount = in.U8();
  Logger::LogInfo(":%d", taskCount);

  const auto formerCounts = g_events.finishCount;
  for (size_t index = 0; index < taskCount && in.Left() >= kTaskRecord; ++index) {
    const int32_t count = in.I32();
    const bool isClaimed = in.U8() != 0;
    setTask(index, count, isClaimed);
  }

  const bool isFirstSinceLogin = !g_events.areTasksKnown;
  g_events.areTasksKnown = true;

  // Within a day, the counts only grow.
  const bool hasAnyCountFallen = !std::ranges::equal(g_events.finishCount, formerCounts, std::greater_equal());
  const bool isFromMidnight = !isFirstSinceLogin && canBeMidnight();
  if (hasAnyCountFallen || isFromMidnight) beginNewDay();
}

// Handles the progress in one task.
void Recv_NGL_DayTaskNotify(Net::Reader& in) {
  const uint16_t index = in.U16();
  const int32_t count = in.I32();
  const bool isClaimed = in.U8() != 0;
  setTask(index, count, isClaimed);
}

// Reads one reward, and gives it to the player with a tip.
void receiveReward(Net::Reader& in) {
  for (const Reward& reward : ReadRewards(in, 1)) {
    addRewardWithTip(reward);
  }
}

// Handles the reward for a daily task. The task is in the request's context.
void Recv_NGL_DayTaskReceiveReward(Net::Reader& in) {
  receiveReward(in);
  const auto* request = findRequestContext<Data::ClaimedTask>();
  if (!request || request->task < 0) return;
  const auto index = static_cast<size_t>(request->task);
  if (index < g_events.isReceiveReward.size()) g_events.isReceiveReward[index] = true;
}

// --- The sign-in calendar ---

// Handles the number of the player's sign-ins this month, and whether he has signed in today.
void Recv_NGL_GetSignInList(Net::Reader& in) {
  Logger::LogInfo("this is recived signInList");
  g_events.SignDays = in.I32();
  g_events.IsSigned = in.U8() != 0;
  Logger::LogInfo("the g_SignDays:%d,g_IsSigned = isSigned:%d", g_events.SignDays, g_events.IsSigned);
}

void Recv_NGL_SignIn(Net::Reader& in) {
  receiveReward(in);
  addClamped(g_events.SignDays, 1);
  g_events.IsSigned = true;
}

// --- Login rewards and daily rewards ---

// Opens the reward popup if it has something to show.
void showRewardPopup() {
  if (!g_player.rewardDrops.empty()) Screens::openDialog(Screens::Dialog::ReceivedRewards);
}

void Recv_NGL_LoginReward(Net::Reader& in) {
  constexpr size_t kRecords = 4;  // some can be empty
  g_player.rewardDrops.clear();
  for (const Reward& reward : ReadRewards(in, kRecords, RewardStats::AfterList, RewardRecord::Short)) {
    const bool isObject = ThingKind::isObject(reward.kind);
    if (isObject && !addRewardToPopup(reward)) return;
  }
  showTip(texts::loginRewardClaimed);

  const std::time_t now = serverTime();
  g_events.cDayOfMonth = static_cast<uint8_t>(std::localtime(&now)->tm_mday);
  g_player.loginRewards |= uint64_t{1} << g_events.cDayOfMonth;
  showRewardPopup();
}

// Reads the unique ids of a new object, and adds the object to the player's ones. Returns false if that fails.
bool receiveDailyObject(Net::Reader& in, const Goods& goods) {
  Reward reward{};
  reward.kind = static_cast<uint8_t>(goods.kind);
  reward.id = static_cast<uint16_t>(goods.id);
  reward.count = static_cast<uint32_t>(goods.count);
  reward.uid = in.U64();
  reward.heroValue = in.U64();
  return addRewardToPopup(reward);
}

// Handles a daily reward. The message has only the id of the reward, whose content is in the configuration.
void Recv_NGL_DailyAward(Net::Reader& in) {
  constexpr int32_t kGroups = 2, kKinds = 8;
  constexpr uint8_t kHighestCount = 6;  // 0 follows
  const uint16_t rewardId = in.U16();
  g_player.rewardDrops.clear();

  const auto* row = tables().loginRewardBaseData.GetRewardBaseDataByID(rewardId);
  if (!row || row->group < 1 || row->group > kGroups) return;
  const Goods& goods = row->reward;
  if (goods.kind < 1 || goods.kind > kKinds) return;
  if (ThingKind::isObject(goods.kind) && !receiveDailyObject(in, goods)) return;

  const auto group = static_cast<size_t>(row->group - 1);
  const auto kind = static_cast<size_t>(goods.kind - 1);
  g_player.dailyAwardsClaimed[group] |= static_cast<uint16_t>(1 << kind);
  uint8_t& count = g_player.dailyAwardCounts[group][kind];
  count = count >= kHighestCount ? 0 : static_cast<uint8_t>(count + 1);

  showTip(texts::received, lookOf(Thing::of(goods)).name);
  showRewardPopup();
}

}  // namespace

void registerTasks(MessageTable& table) {
  table.Register(11, Recv_NGL_TaskInfo);
  table.Register(23, Recv_NGL_DailyAward);
  table.Register(27, Recv_NGL_LoginReward);
  table.Register(63, Recv_NGL_GetSignInList);
  table.Register(64, Recv_NGL_SignIn);
  table.Register(65, Recv_NGL_DayTaskInfo);
  table.Register(66, Recv_NGL_DayTaskReceiveReward);
  table.Register(80, Recv_NGL_DayTaskNotify);
}

}  // namespace Halvorn::GameNet
