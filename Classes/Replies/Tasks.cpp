#include <algorithm>
#include <ctime>
#include <functional>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "engine/Device.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t awarded = 272, loginReward = 386;
}

// --- The story ---

// How the battles of a chapter go, and the chests that the last one has found.
void Recv_NGL_TaskInfo(Net::Reader& in) {
  auto story = Data::CStory::ConstructStory(in.Read<SSCTaskInfo>());
  if (!story) return;
  const uint16_t chapter = story->GetId();
  if (const Data::CStory* former = g_player.GetAStory(chapter)) Data::g_OldStory = former->info;
  g_player.PutAStory(std::move(story));
  g_player.serverIdleChapter = static_cast<uint8_t>(chapter);
  NextBattle::onIdleChapterReceived(chapter);
  g_player.highestOpenChapter = std::max(g_player.highestOpenChapter, static_cast<uint8_t>(chapter));
  // They are told with the end of their battle. What comes until then, as a sweep's report, has none.
  const auto chests = in.Records<_t_SOpenBoxInfo>(in.U16());
  for (const _t_SOpenBoxInfo& chest : chests) {
    useKey(chest);
  }
  Data::g_campaign.vOpenBoxs.insert(Data::g_campaign.vOpenBoxs.end(), chests.begin(), chests.end());
  // From now on the battles go on by themselves.
  Game::LoadInterface(Page::Battle);
}

// --- The tasks of the day ---

void setTask(size_t task, int32_t count, bool claimed) {
  if (task >= Data::g_events.finishCount.size()) return;
  Data::g_events.finishCount[task] = count;
  Data::g_events.isReceiveReward[task] = claimed;
}

std::time_t serverClock() { return static_cast<std::time_t>(engine::steadyClock()) + g_player.clockOffset; }

// No message names the zone of the server, and that of the device has nothing to do with it. But wherever it stands,
// its days begin with a quarter of an hour.
bool canBeMidnight() {
  constexpr int kQuarter = 15 * 60;
  constexpr int kEarly = 2, kLate = 60;  // the clock here may differ a little, and messages take their time
  return (serverClock() + kEarly) % kQuarter < kEarly + kLate;
}

// Trainings of the aptitude and explorations for skills. The first band of prices says how many trainings a day are
// free, and how many can be paid for.
void beginDayOfTraining() {
  if (tables().matureCostInfo.size() > 0) {
    const auto& aDay = tables().matureCostInfo.at(0)->bands[0];
    const auto* vip =
        g_player.vipLevel > 0 ? tables().heroMatureVipInfo.GetHeroMatureIntervalByLevel(g_player.vipLevel) : nullptr;
    g_player.freeAptitudeTrainingsLeft = static_cast<uint16_t>(aDay.from);
    g_player.ingotAptitudeTrainingsLeft = static_cast<uint16_t>(aDay.to + (vip ? vip->extraTrainings : 0));
  }
  if (const auto* trips = tables().skillTanSuoSpendData.GetSkillTanSuoSpendDataByID(g_player.vipLevel)) {
    g_player.silverExplorationsLeft = static_cast<uint16_t>(trips->silverExplorations);
    g_player.ingotExplorationsLeft = static_cast<uint16_t>(trips->ingotExplorations);
  }
}

// What is daily and has no message that takes it back.
void beginDay() {
  g_player.vitality = 0;
  g_player.dailyActionCounts = {};
  g_player.openedVitalityChests = 0;
  g_player.isDailyVipRewardClaimed = 0;
  ++g_player.serverOpenDays;
  g_player.moneyTreeShakes = 0;
  g_player.staminaPurchases = g_player.energyPurchases = g_player.bossAttemptsBought = 0;
  g_player.sweptToday.clear();
  Data::DreamlandRun::beginDay();
  Data::g_united.beginDay();
  const auto* silverDraw = tables().pointMoneyData.GetPointMoneyDataByIndex(0);
  if (silverDraw) g_player.silverDrawsLeft = static_cast<uint16_t>(silverDraw->draws);
  Data::g_shop.GoldPointCoolTime = Data::g_shop.TenDrawsCoolTime = 0;
  markGoodsStale();
  beginDayOfTraining();
  expireOpenConfirmation();
  Game::g_RootScene->requestDataOfOpenScreens();  // what they have filled is of yesterday
}

void Recv_NGL_DayTaskInfo(Net::Reader& in) {
  const uint8_t tasks = in.U8();
  Logger::LogInfo(":%d", tasks);
  constexpr size_t kRecord = 5;
  const auto before = Data::g_events.finishCount;
  for (size_t task = 0; task < tasks && in.BytesLeft() >= kRecord; ++task) {
    const int32_t count = in.I32();
    setTask(task, count, in.U8() != 0);
  }
  // The list comes with the login and at midnight. Counts fall only when a day begins.
  const bool isFirst = !std::exchange(Data::g_events.areTasksKnown, true);
  const bool countsFell = !std::ranges::equal(Data::g_events.finishCount, before, std::greater_equal());
  if (countsFell || (!isFirst && canBeMidnight())) beginDay();
}

void Recv_NGL_DayTaskNotify(Net::Reader& in) {
  const uint16_t task = in.U16();
  const int32_t count = in.I32();
  setTask(task, count, in.U8() != 0);
}

void Recv_NGL_DayTaskReceiveReward(Net::Reader& in) {
  for (const Reward& reward : ReadRewards(in, 1)) {
    addRewardWithTip(reward);
  }
  const auto* claimed = findRequestContext<Data::ClaimedTask>();
  auto& isClaimed = Data::g_events.isReceiveReward;
  if (claimed && claimed->task >= 0 && static_cast<size_t>(claimed->task) < isClaimed.size()) {
    isClaimed[static_cast<size_t>(claimed->task)] = true;
  }
}

// --- Signing in, and the rewards for coming ---

void Recv_NGL_GetSignInList(Net::Reader& in) {
  Logger::LogInfo("this is recived signInList");
  Data::g_events.SignDays = in.I32();
  Data::g_events.IsSigned = in.U8() != 0;
  Logger::LogInfo("the g_SignDays:%d,g_IsSigned = isSigned:%d", Data::g_events.SignDays, Data::g_events.IsSigned);
}

void Recv_NGL_SignIn(Net::Reader& in) {
  for (const Reward& reward : ReadRewards(in, 1)) {
    addRewardWithTip(reward);
  }
  addClamped(Data::g_events.SignDays, 1);
  Data::g_events.IsSigned = true;
}

void Recv_NGL_LoginReward(Net::Reader& in) {
  g_player.rewardDrops.clear();
  for (const Reward& reward : ReadRewards(in, 4, RewardStats::AfterWholeList, RewardRecord::Short)) {
    if (ThingKind::isObject(reward.kind) && !addRewardToPopup(reward)) return;
  }
  showTip(texts::loginReward);
  const std::time_t now = serverClock();
  Data::g_events.cDayOfMonth = static_cast<uint8_t>(std::localtime(&now)->tm_mday);
  g_player.loginRewards |= uint64_t{1} << Data::g_events.cDayOfMonth;
  if (!g_player.rewardDrops.empty()) Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
}

void Recv_NGL_DailyAward(Net::Reader& in) {
  const auto* row = tables().loginRewardBaseData.GetRewardBaseDataByID(in.U16());
  g_player.rewardDrops.clear();
  if (!row || row->group < 1 || row->group > 2) return;
  constexpr int kKinds = 8, kMostCounted = 6;
  const Goods& goods = row->reward;
  if (goods.kind < 1 || goods.kind > kKinds) return;
  if (ThingKind::isObject(goods.kind)) {
    Reward reward{};
    reward.kind = static_cast<uint8_t>(goods.kind);
    reward.id = static_cast<uint16_t>(goods.id);
    reward.count = static_cast<uint32_t>(goods.count);
    reward.uid = in.U64();
    reward.innateSkillUid = in.U64();
    if (!addRewardToPopup(reward)) return;
  }
  const auto group = static_cast<size_t>(row->group - 1), kind = static_cast<size_t>(goods.kind - 1);
  g_player.dailyAwardsClaimed[group] |= static_cast<uint16_t>(1 << kind);
  uint8_t& counter = g_player.dailyAwardCounts[group][kind];
  counter = counter >= kMostCounted ? 0 : static_cast<uint8_t>(counter + 1);
  showTip(texts::awarded, lookOf(Thing::of(goods)).name);
  if (!g_player.rewardDrops.empty()) Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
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
