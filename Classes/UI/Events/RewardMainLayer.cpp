#include "Classes/UI/Events/RewardMainLayer.h"

#include <algorithm>
#include <functional>
#include <span>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Hub/Rewards.h"
#include "Classes/UI/People/GiftCodeLayer.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t silver = 22, ingots = 56, cardIngots = 109, claimed = 413, claim = 420, monthCard = 795,
                   weekCard = 796, dailyVip = 1100, newServer = 1137, notYet = 1343, supremeCard = 1387;
}

constexpr int32_t kMonthShare = 120, kWeekShare = 100, kSupremeShare = 100;  // ingots
constexpr size_t kRewardsShown = 4;                                          // of a task
constexpr int kGiftDays = 30;                                                // after the server has opened

// --- What stands behind an entry ---

struct Entry {
  std::string title, rewards;
  bool claimable = false, claimed = false;
  std::function<void()> claim;
  const char* reason = "";  // for the statistics, with the ingots that it brings
  int32_t ingots = 0;
};

int32_t ingotsIn(std::span<const Goods> goods) {
  int32_t count = 0;
  for (const Goods& reward : goods) {
    if (reward.kind == Thing::Ingots) count = reward.count;
  }
  return count;
}

std::string listed(std::span<const Goods> goods) {
  std::string text;
  for (const Goods& reward : goods) {
    const std::string name = nameAndCount(Thing::of(reward));
    if (!name.empty()) text += (text.empty() ? "" : "  ") + name;
  }
  return text;
}
std::string counted(uint32_t name, int32_t count) { return formatText("%s*%d", GameString(name), count); }

const SMainLineRewardBaseData* taskOf(int32_t id) {
  return tables().mainLineRewardBaseData.GetMainLineRewardBaseDataByID(id);
}
const _SNewServerAward* nextServerGift() {
  return tables().newServerAward.GetSNewServerAwardByID(g_player.newServerAward + 1);
}

void claimTask(const SMainLineRewardBaseData& task) {
  Request(14, 4, 3)
      .U8(static_cast<uint8_t>(task.kind))
      .U16(static_cast<uint16_t>(task.target))
      .Send(Wait::SpinnerAfterSecond);
}

Entry ofTask(const SMainLineRewardBaseData* task, bool claimable, const char* reason) {
  if (!task) return {};
  return {.title = task->text,
          .rewards = listed(std::span(task->rewards).first(kRewardsShown)),
          .claimable = claimable,
          .claim = [task] { claimTask(*task); },
          .reason = reason,
          .ingots = ingotsIn(task->rewards)};
}

Entry ofCard(uint8_t card, uint32_t title, int32_t share, int32_t daysLeft) {
  const bool taken = g_player.vipCards[card] >> 8;
  const auto claim = [=] {
    Request(2, 39, 2).U8(card).U8(static_cast<uint8_t>(daysLeft)).Send(Wait::SpinnerAfterSecond);
  };
  return {.title = gameText(title, daysLeft),
          .rewards = counted(texts::cardIngots, share),
          .claimable = !taken,
          .claimed = taken,
          .claim = claim,
          .reason = card == 0 ? "月卡" : "周卡",
          .ingots = share};
}

Entry ofVip() {
  const auto& levels = tables().moneyTreeVipData;
  const int level = std::max<int>(1, g_player.vipLevel);
  const auto* row = levels.GetMoneyTreeVipData(level);
  if (!row && levels.size() > 0) row = &levels.rows().back();
  const size_t known = std::min(static_cast<size_t>(level), Data::awardInGotArry.size() - 1);
  return {.title = gameText(texts::dailyVip, level),
          .rewards = counted(texts::ingots, Data::awardInGotArry[known]) + "  " +
                     counted(texts::silver, row ? row->welfare : 0),
          .claimable = g_player.vipLevel > 0 && !g_player.isDailyVipRewardClaimed,
          .claim = [] { Request(2, 43).Send(Wait::SpinnerAfterSecond); }};
}

Entry entryOf(const SNewReward& reward) {
  switch (reward.kind) {
    case SNewReward::MainTask: {
      const auto* task = taskOf(reward.parameter);
      const auto state = task ? stateOf(*task) : std::nullopt;
      return ofTask(task, state && state->reached && !state->claimed, "主线任务奖励");
    }
    case SNewReward::MonthCard:
      return ofCard(0, texts::monthCard, kMonthShare, reward.parameter);
    case SNewReward::WeekCard:
      return ofCard(1, texts::weekCard, kWeekShare, reward.parameter);
    case SNewReward::NewServer: {
      const _SNewServerAward* gift = nextServerGift();
      return {.title = gameText(texts::newServer, g_player.newServerAward + 1),
              .rewards = gift ? listed(gift->rewards) : "",
              .claimable = gift != nullptr,
              .claim = [] { Request(2, 45).Send(Wait::SpinnerAfterSecond); },
              .reason = "开服礼包",
              .ingots = gift ? ingotsIn(gift->rewards) : 0};
    }
    case SNewReward::Clearance:
      return ofTask(nextClearance(), canClaimClearance(), "通关奖励");
    case SNewReward::DailyVip:
      return ofVip();
    case SNewReward::SupremeCard:
      return {.title = GameString(texts::supremeCard),
              .rewards = counted(texts::cardIngots, kSupremeShare),
              .claimable = (g_player.supremacyCard & 3) == 1,
              .claim = [] { Request(2, 58).Send(Wait::SpinnerAfterSecond); },
              .reason = "至尊卡",
              .ingots = kSupremeShare};
  }
  return {};
}

// All that is on offer, in the order of the list.
std::vector<SNewReward> collect() {
  std::vector<SNewReward> rewards;
  const auto add = [&](bool offered, SNewReward::Kind kind, int32_t parameter = 0) {
    if (offered) rewards.push_back({kind, parameter});
  };
  const auto& cards = g_player.vipCards;
  add(cards[0] != 0, SNewReward::MonthCard, cards[0] & 0xFF);
  add(cards[1] != 0, SNewReward::WeekCard, cards[1] & 0xFF);
  add((g_player.supremacyCard & 3) != 3, SNewReward::SupremeCard);
  add(g_player.vipLevel == 0 || !g_player.isDailyVipRewardClaimed, SNewReward::DailyVip);
  const int days = g_player.serverOpenDays;
  add(days <= kGiftDays && g_player.newServerAward < days && nextServerGift(), SNewReward::NewServer);
  add(nextClearance() != nullptr, SNewReward::Clearance);
  updateMainLineRewardNum();
  for (size_t i = 0; i < Data::g_events.cMainLineRewardLen && i < g_MainLineRewardID.size(); ++i) {
    Logger::LogInfo("%d", g_MainLineRewardID[i]);
    add(true, SNewReward::MainTask, g_MainLineRewardID[i]);
  }
  const auto others =
      std::ranges::stable_partition(rewards, [](const SNewReward& reward) { return entryOf(reward).claimable; });
  Logger::LogInfo("the m_VReward size is:%zu", rewards.size());
  Logger::LogInfo("the saveRemoveReward size is:%zu", others.size());
  return rewards;
}

void claim(const SNewReward& reward) {
  const Entry entry = entryOf(reward);
  if (isWaitingForReply() || !entry.claimable) return;
  playClickSound();
  entry.claim();
  report("领取任务奖励", {{"title", entry.title}});
  if (entry.ingots) analytics::reportReward(entry.reason, entry.ingots);
}

}  // namespace

// --- One entry ---

void CRewardItemLayer::Initialize(const SNewReward& reward) {
  constexpr int kPictures = 3;
  const Entry entry = entryOf(reward);
  m_PIcon->setPicture(formatText("texture/picture/reward_00%d.png", reward.parameter % kPictures + 1));
  m_pTitle->setText(entry.title);
  shrinkToWidth(m_pTitle, 205);
  Logger::LogInfo("%s", entry.rewards.c_str());
  m_pRewardDesc->setText(entry.rewards);
  m_pBtnFinish->setTitle(GameString(entry.claimable ? texts::claim : entry.claimed ? texts::claimed : texts::notYet));
  m_pBtnFinish->setEnabled(entry.claimable);
  m_pBtnFinish->setTouchable(false);  // the row answers
}

// --- The list ---

engine::Ref<CRewardMainTableViewLayer> CRewardMainTableViewLayer::createAt(
    const engine::Ref<engine::Node>& placeholder) {
  const auto list = engine::make<CRewardMainTableViewLayer>(placeholder->size());
  list->setPosition(placeholder->boundingBox().origin);
  if (placeholder->parent()) placeholder->parent()->addChild(list, placeholder->z());
  return list;
}

CRewardMainTableViewLayer::CRewardMainTableViewLayer(engine::Size window)
    : RowList(window, [this](int index) -> engine::Ref<engine::Node> {
        const auto row = createFromLayout<CRewardItemLayer>("layout/jl/MainRewardItemLayer.layout");
        row->Initialize(rewards_[static_cast<size_t>(index)]);
        return row;
      }) {
  onTap([this](int index) {
    Logger::LogInfo("Touched %d", index);
    if (!isHeld_) claim(rewards_[static_cast<size_t>(index)]);
  });
}

void CRewardMainTableViewLayer::updateItems() {
  rewards_ = collect();
  setCount(static_cast<int>(rewards_.size()));
}

void CRewardMainTableViewLayer::tableCellTouchBegan(engine::TableView*, engine::TableCell*) {
  constexpr float kLong = 1;
  isHeld_ = false;
  unschedule("held");  // of the last finger
  scheduleOnce("held", kLong, [this](float) { isHeld_ = true; });
}

// --- The popup ---

CRewardMainLayer::CRewardMainLayer() {
  onClick("OnBtn_Exchange_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGiftCodeLayer>();
  });
}

void CRewardMainLayer::onNodeLoaded() {
  m_pBtnExchange->setVisible(Config::showsAllFeatures());
  rewards_ = CRewardMainTableViewLayer::createAt(m_pScopeLayer);
  rewards_->updateItems();
}

}  // namespace Halvorn
