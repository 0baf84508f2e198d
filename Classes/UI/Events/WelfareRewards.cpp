#include "Classes/UI/Events/WelfareRewards.h"

#include <algorithm>
#include <span>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Hub/Rewards.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

// Sub ids of main id 2.
enum WelfareRequest : uint8_t {
  ClaimCardIngots = 39,
  ClaimVipGift = 43,
  ClaimServerGift = 45,
  ClaimSupremeCardIngots = 58
};
// Sub ids of main id 14.
enum TaskRequest : uint8_t { ClaimMainTask = 4 };

namespace texts {
constexpr uint32_t silver = 22, ingots = 56, cardIngots = 109, monthCard = 795, weekCard = 796, dailyVipGift = 1100,
                   newServerGift = 1137, supremeCard = 1387;
}

// --- Texts and counts of goods ---

// Returns the names and counts of all goods.
std::string namesAndCounts(std::span<const Goods> goods) {
  std::string text;
  for (const Goods& reward : goods) {
    const std::string rewardText = nameAndCount(Thing::of(reward));
    if (rewardText.empty()) continue;
    if (!text.empty()) text += "  ";
    text += rewardText;
  }
  return text;
}

std::string currencyText(uint32_t currencyName, int32_t count) {
  return formatText("%s*%d", GameString(currencyName), count);
}

// Returns the number of ingots that the analytics service receives for these goods. If several entries are ingots, this
// is the number in the last one.
int32_t reportedIngots(std::span<const Goods> goods) {
  int32_t ingots = 0;
  for (const Goods& reward : goods) {
    if (reward.kind == Thing::Ingots) ingots = reward.count;
  }
  return ingots;
}

// --- Tasks of the main line ---

void sendTaskClaim(const SMainLineRewardBaseData& task) {
  Request(14, ClaimMainTask, 3)
      .U8(static_cast<uint8_t>(task.kind))
      .U16(static_cast<uint16_t>(task.target))
      .Send(Wait::SpinnerAfterSecond);
}

// Returns details without a text if `task` is null.
RewardDetails taskDetails(const SMainLineRewardBaseData* task, bool isClaimable, const char* ingotSource) {
  constexpr size_t kShownGoods = 4;
  if (!task) return {};
  return {.title = task->text,
          .content = namesAndCounts(std::span(task->rewards).first(kShownGoods)),
          .isClaimable = isClaimable,
          .sendClaim = [task] { sendTaskClaim(*task); },
          .ingots = reportedIngots(task->rewards),
          .ingotSource = ingotSource};
}

RewardDetails mainTaskDetails(int32_t taskId) {
  const auto* task = tables().mainLineRewardBaseData.GetMainLineRewardBaseDataByID(taskId);
  const auto state = task ? findTaskState(*task) : std::nullopt;
  const bool isClaimable = state && state->reached && !state->claimed;
  return taskDetails(task, isClaimable, "主线任务奖励");
}

// --- Cards, which give ingots each day ---

// The cards with a limited duration, by their index in g_player.vipCards.
namespace Card {
enum Index : uint8_t { Month = 0, Week = 1 };
}

// g_player.vipCards has a value of two bytes for each card. The low byte is the number of remaining days. The high byte
// isn't 0 if the player has claimed today's ingots. Both are 0 if he doesn't have the card.
int32_t remainingDaysOf(Card::Index card) { return g_player.vipCards[card] & 0xFF; }
bool isClaimedToday(Card::Index card) { return g_player.vipCards[card] >> 8 != 0; }
bool isOwned(Card::Index card) { return g_player.vipCards[card] != 0; }

// The supreme card never ends. Its state consists of two bits.
bool isSupremeCardOwned() { return (g_player.supremeCard & 1) != 0; }
bool isSupremeCardClaimedToday() { return (g_player.supremeCard & 2) != 0; }

RewardDetails cardDetails(Card::Index card, int32_t remainingDays) {
  constexpr int32_t kMonthCardIngots = 120, kWeekCardIngots = 100;
  const bool isMonthCard = card == Card::Month;
  const int32_t ingots = isMonthCard ? kMonthCardIngots : kWeekCardIngots;
  const auto sendClaim = [card, remainingDays] {
    Request(2, ClaimCardIngots, 2).U8(card).U8(static_cast<uint8_t>(remainingDays)).Send(Wait::SpinnerAfterSecond);
  };
  return {.title = gameText(isMonthCard ? texts::monthCard : texts::weekCard, remainingDays),
          .content = currencyText(texts::cardIngots, ingots),
          .isClaimable = !isClaimedToday(card),
          .isClaimed = isClaimedToday(card),
          .sendClaim = sendClaim,
          .ingots = ingots,
          .ingotSource = isMonthCard ? "月卡" : "周卡"};
}

RewardDetails supremeCardDetails() {
  constexpr int32_t kIngots = 100;
  return {.title = GameString(texts::supremeCard),
          .content = currencyText(texts::cardIngots, kIngots),
          .isClaimable = isSupremeCardOwned() && !isSupremeCardClaimedToday(),
          .sendClaim = [] { Request(2, ClaimSupremeCardIngots).Send(Wait::SpinnerAfterSecond); },
          .ingots = kIngots,
          .ingotSource = "至尊卡"};
}

// --- Gifts for VIPs, and for the server's first days ---

// These functions return the content of the daily gift for a VIP level. If a table lacks the level, the player gets the
// gift of the highest level in the table.
int32_t ingotsInVipGift(int vipLevel) {
  const auto& ingotsByVipLevel = Data::awardInGotArry;
  const size_t highestLevel = ingotsByVipLevel.size() - 1;
  return ingotsByVipLevel[std::min(static_cast<size_t>(vipLevel), highestLevel)];
}
int32_t silverInVipGift(int vipLevel) {
  const auto& vipLevels = tables().moneyTreeVipData;
  const auto* row = vipLevels.GetMoneyTreeVipData(vipLevel);
  if (!row && vipLevels.size() > 0) row = &vipLevels.rows().back();
  return row ? row->welfare : 0;
}

// Players who aren't VIPs see the gift of the first VIP level. The details have no `ingots`, so claims of this gift
// aren't reported to the analytics service.
RewardDetails vipGiftDetails() {
  const int vipLevel = std::max<int>(1, g_player.vipLevel);
  const std::string ingots = currencyText(texts::ingots, ingotsInVipGift(vipLevel));
  const std::string silver = currencyText(texts::silver, silverInVipGift(vipLevel));
  return {.title = gameText(texts::dailyVipGift, vipLevel),
          .content = ingots + "  " + silver,
          .isClaimable = g_player.vipLevel > 0 && !g_player.isDailyVipRewardClaimed,
          .sendClaim = [] { Request(2, ClaimVipGift).Send(Wait::SpinnerAfterSecond); }};
}

// There is one gift for each of the server's first days. The player can claim these gifts only in their order.
int nextServerGiftNumber() { return g_player.newServerAward + 1; }
const _SNewServerAward* findNextServerGift() {
  return tables().newServerAward.GetSNewServerAwardByID(nextServerGiftNumber());
}

RewardDetails serverGiftDetails() {
  const _SNewServerAward* gift = findNextServerGift();
  return {.title = gameText(texts::newServerGift, nextServerGiftNumber()),
          .content = gift ? namesAndCounts(gift->rewards) : "",
          .isClaimable = gift != nullptr,  // because the list has no gifts of later days
          .sendClaim = [] { Request(2, ClaimServerGift).Send(Wait::SpinnerAfterSecond); },
          .ingots = gift ? reportedIngots(gift->rewards) : 0,
          .ingotSource = "开服礼包"};
}

bool isServerGiftOffered() {
  constexpr int kDaysWithGifts = 30;
  const int today = g_player.serverOpenDays;  // number of the day since the server has opened, from 1
  const bool isNextGiftReached = nextServerGiftNumber() <= today;
  return today <= kDaysWithGifts && isNextGiftReached && findNextServerGift();
}

}  // namespace

// --- The rewards in the list ---

RewardDetails detailsOf(const SNewReward& reward) {
  switch (reward.kind) {
    case SNewReward::MainTask:
      return mainTaskDetails(reward.parameter);
    case SNewReward::MonthCard:
      return cardDetails(Card::Month, reward.parameter);
    case SNewReward::WeekCard:
      return cardDetails(Card::Week, reward.parameter);
    case SNewReward::NewServer:
      return serverGiftDetails();
    case SNewReward::Clearance:
      return taskDetails(findNextClearanceTask(), canClaimClearanceReward(), "通关奖励");
    case SNewReward::DailyVip:
      return vipGiftDetails();
    case SNewReward::SupremeCard:
      return supremeCardDetails();
  }
  return {};
}

std::vector<SNewReward> offeredRewards() {
  std::vector<SNewReward> rewards;
  if (isOwned(Card::Month)) rewards.push_back({SNewReward::MonthCard, remainingDaysOf(Card::Month)});
  if (isOwned(Card::Week)) rewards.push_back({SNewReward::WeekCard, remainingDaysOf(Card::Week)});

  // Players without the supreme card or a VIP level also see these two rewards, to learn what they would get.
  const bool isSupremeCardDone = isSupremeCardOwned() && isSupremeCardClaimedToday();
  const bool isVipGiftDone = g_player.vipLevel > 0 && g_player.isDailyVipRewardClaimed;
  if (!isSupremeCardDone) rewards.push_back({SNewReward::SupremeCard});
  if (!isVipGiftDone) rewards.push_back({SNewReward::DailyVip});

  if (isServerGiftOffered()) rewards.push_back({SNewReward::NewServer});
  if (findNextClearanceTask()) rewards.push_back({SNewReward::Clearance});

  // Writes the ids of the offered tasks to g_MainLineRewardID, and their number to cMainLineRewardLen.
  updateMainLineRewardNum();
  const size_t taskCount = std::min<size_t>(Data::g_events.cMainLineRewardLen, g_MainLineRewardID.size());
  for (const int32_t taskId : std::span(g_MainLineRewardID).first(taskCount)) {
    Logger::LogInfo("%d", taskId);
    rewards.push_back({SNewReward::MainTask, taskId});
  }

  // Moves the claimable rewards to the beginning.
  const auto isClaimable = [](const SNewReward& reward) { return detailsOf(reward).isClaimable; };
  const auto unclaimableRewards = std::ranges::stable_partition(rewards, isClaimable);
  Logger::LogInfo("the m_VReward size is:%zu", rewards.size());
  Logger::LogInfo("the saveRemoveReward size is:%zu", unclaimableRewards.size());
  return rewards;
}

void claimReward(const SNewReward& reward) {
  const RewardDetails details = detailsOf(reward);
  if (isWaitingForReply() || !details.isClaimable) return;
  playClickSound();
  details.sendClaim();
  report("领取任务奖励", {{"title", details.title}});
  if (details.ingots != 0) analytics::reportReward(details.ingotSource, details.ingots);
}

}  // namespace Halvorn
