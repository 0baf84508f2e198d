#include <algorithm>
#include <ctime>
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

// Messages about idle battles, daily tasks, and rewards for signing in: a part of main id 2.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t received = 272, loginRewardClaimed = 386;
}

// --- Idle battles: battles of a chapter of the story that start by themselves, again and again ---

// Reads the chests that the player gets from the current battle. Removes the keys that have opened them, and stores the
// chests until the end of the battle shows them.
void readChests(Net::Reader& in) {
  const uint16_t chestCount = in.U16();
  const auto chests = in.Records<_t_SOpenBoxInfo>(chestCount);
  for (const _t_SOpenBoxInfo& chest : chests) {
    useKey(chest);
  }

  // The new chests are added to the stored ones, and don't replace them. The server can send this message again before
  // the battle ends, for example with the report of a sweep, and then without these chests.
  auto& storedChests = Data::g_campaign.vOpenBoxs;
  storedChests.insert(storedChests.end(), chests.begin(), chests.end());
}

// Handles the statistics of the idle battles in the current chapter, and the chests from the current battle.
void Recv_NGL_TaskInfo(Net::Reader& in) {
  auto story = Data::CStory::ConstructStory(in.Read<SSCTaskInfo>());
  if (!story) return;
  const uint16_t chapter = story->GetId();

  // Keeps the former statistics, because the screen with the statistics compares the new ones with them.
  if (const Data::CStory* formerStory = g_player.GetAStory(chapter)) Data::g_OldStory = formerStory->info;
  g_player.PutAStory(std::move(story));

  g_player.serverIdleChapter = static_cast<uint8_t>(chapter);
  NextBattle::onIdleChapterReceived(chapter);
  g_player.highestOpenChapter = std::max(g_player.highestOpenChapter, static_cast<uint8_t>(chapter));

  readChests(in);

  // Loads the battle page without showing it, because that starts the idle battles.
  Game::LoadInterface(Page::Battle);
}

// --- Daily tasks ---

// Stores how often the player has done a task today, and whether he has claimed its reward. Ignores unknown tasks.
void setTask(size_t index, int32_t count, bool isClaimed) {
  if (index >= g_events.finishCount.size()) return;
  g_events.finishCount[index] = count;
  g_events.isReceiveReward[index] = isClaimed;
}

using TaskCounts = decltype(g_events.finishCount);

bool hasAnyCountFallen(const TaskCounts& before, const TaskCounts& now) {
  for (size_t index = 0; index < now.size(); ++index) {
    if (now[index] < before[index]) return true;
  }
  return false;
}

// Handles the list of all daily tasks. The server sends it at each login and at midnight, so the list can mean that a
// new day has begun.
void Recv_NGL_DayTaskInfo(Net::Reader& in) {
  constexpr size_t kTaskRecord = sizeof(int32_t) + sizeof(uint8_t);
  const uint8_t taskCount = in.U8();
  Logger::LogInfo(":%d", taskCount);

  const auto formerCounts = g_events.finishCount;
  for (size_t index = 0; index < taskCount && in.BytesLeft() >= kTaskRecord; ++index) {
    const int32_t count = in.I32();
    const bool isClaimed = in.U8() != 0;
    setTask(index, count, isClaimed);
  }

  const bool isFirstSinceLogin = !g_events.areTasksKnown;
  g_events.areTasksKnown = true;

  // A count only falls when a new day begins. If all counts were 0 before midnight, none can fall, and only the time
  // shows that a new day has begun.
  const bool hasCountFallen = hasAnyCountFallen(formerCounts, g_events.finishCount);
  const bool isFromMidnight = !isFirstSinceLogin && canBeMidnight();
  if (hasCountFallen || isFromMidnight) beginNewDay();
}

// Handles the player's progress in one task.
void Recv_NGL_DayTaskNotify(Net::Reader& in) {
  const uint16_t index = in.U16();
  const int32_t count = in.I32();
  const bool isClaimed = in.U8() != 0;
  setTask(index, count, isClaimed);
}

// Reads a single reward, and gives it to the player with a tip.
void receiveReward(Net::Reader& in) {
  constexpr size_t kRewards = 1;
  for (const Reward& reward : ReadRewards(in, kRewards)) {
    addRewardWithTip(reward);
  }
}

// Handles the reply after the player has claimed the reward for a daily task. The request's context contains the task.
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

// Handles the reply after the player has signed in for today.
void Recv_NGL_SignIn(Net::Reader& in) {
  receiveReward(in);
  addClamped(g_events.SignDays, 1);
  g_events.IsSigned = true;
}

// --- Login rewards and daily rewards ---

// Opens the reward popup if it has something to show.
void showRewardPopup() {
  if (!g_player.rewardDrops.empty()) Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
}

// Handles the reply after the player has claimed the login reward of the day. If an object can't be added, the reward
// doesn't count as claimed.
void Recv_NGL_LoginReward(Net::Reader& in) {
  constexpr size_t kRecords = 4;  // unused records are empty
  g_player.rewardDrops.clear();
  for (const Reward& reward : ReadRewards(in, kRecords, RewardStats::AfterWholeList, RewardRecord::Short)) {
    if (!ThingKind::isObject(reward.kind)) continue;
    const bool isAdded = addRewardToPopup(reward);
    if (!isAdded) return;
  }
  showTip(texts::loginRewardClaimed);

  const std::time_t now = serverTime();
  const auto dayOfMonth = static_cast<uint8_t>(std::localtime(&now)->tm_mday);
  g_events.cDayOfMonth = dayOfMonth;
  g_player.loginRewards |= uint64_t{1} << dayOfMonth;
  showRewardPopup();
}

// Counts a claimed daily reward. The counter goes from 0 to 6, and then starts at 0 again.
void countClaim(uint8_t& counter) {
  constexpr uint8_t kHighestValue = 6;
  counter = counter >= kHighestValue ? 0 : static_cast<uint8_t>(counter + 1);
}

// Gives the player the object in a daily reward. `goods` says which object it is, and the message contains only its
// unique ids. Returns false if the object can't be added.
bool receiveDailyObject(Net::Reader& in, const Goods& goods) {
  Reward reward{};
  reward.kind = static_cast<uint8_t>(goods.kind);
  reward.id = static_cast<uint16_t>(goods.id);
  reward.count = static_cast<uint32_t>(goods.count);
  reward.uid = in.U64();
  reward.innateSkillUid = in.U64();
  return addRewardToPopup(reward);
}

// Handles the reply after the player has claimed a daily reward. The message contains the id of the reward, and the
// configuration tables say what it is. If it is an object that can't be added, the reward doesn't count as claimed.
void Recv_NGL_DailyAward(Net::Reader& in) {
  constexpr int32_t kGroups = 2;
  constexpr int32_t kLastKind = ThingKind::Energy;
  const uint16_t rewardId = in.U16();
  g_player.rewardDrops.clear();

  const auto* row = tables().loginRewardBaseData.GetRewardBaseDataByID(rewardId);
  const bool isGroupValid = row && row->group >= 1 && row->group <= kGroups;
  if (!isGroupValid) return;
  const Goods& goods = row->reward;
  const bool isKindValid = goods.kind >= 1 && goods.kind <= kLastKind;
  if (!isKindValid) return;

  if (ThingKind::isObject(goods.kind)) {
    const bool isAdded = receiveDailyObject(in, goods);
    if (!isAdded) return;
  }

  const auto group = static_cast<size_t>(row->group - 1);
  const auto kind = static_cast<size_t>(goods.kind - 1);
  g_player.dailyAwardsClaimed[group] |= static_cast<uint16_t>(1 << kind);
  countClaim(g_player.dailyAwardCounts[group][kind]);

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
