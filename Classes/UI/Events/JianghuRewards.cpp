#include "Classes/UI/Events/JianghuRewards.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

using Data::g_events;

enum TreasureHuntRequest : uint8_t { ClaimScoreReward = 4 };

namespace texts {
constexpr uint32_t alreadyClaimed = 413, rank = 926, score = 1340, notReached = 1343;
}

// Returns the score rewards of the current treasure hunt, or null if there is no hunt.
const _SLotteryScoreAward* findScoreRewards() {
  const auto* hunt = findTreasureHunt();
  return hunt ? tables().lotteryScoreAward.GetSLotteryScoreAward(hunt->scoreAward) : nullptr;
}

bool isReached(const _SLotteryScoreAward::Step& reward) { return int64_t{g_events.LotteryData.score} >= reward.score; }
bool isClaimed(int rewardIndex) { return isBitSet(g_events.LotteryData.claimed, rewardIndex); }

}  // namespace

const _SLotteryActivityData* findTreasureHunt() {
  const int eventId = g_events.LotteryData.activity;
  return eventId != 0 ? tables().lotteryActivityData.GetSLotteryActivityData(eventId) : nullptr;
}

bool hasClaimableScoreReward() {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  if (!rewards) return false;
  for (size_t i = 0; i < rewards->steps.size(); ++i) {
    if (isReached(rewards->steps[i]) && !isClaimed(static_cast<int>(i))) return true;
  }
  return false;
}

// --- Rewards for the score ---

void CJianghuScoreRewardLayer::onNodeLoaded() {
  rewards_ = RowList::createAt(m_pScrollLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*rewards_);
}

void CJianghuScoreRewardLayer::updateLayer() {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  rewards_->setCount(rewards ? static_cast<int>(rewards->steps.size()) : 0);
}

engine::Ref<engine::Node> CJianghuScoreRewardLayer::makeRow(int index) {
  const _SLotteryScoreAward::Step& reward = findScoreRewards()->steps[static_cast<size_t>(index)];
  const Claim row{.goods = {Thing::of(reward.reward)},
                  .text = GameString(texts::score) + std::to_string(reward.score),
                  .state = Claim::stateOf(isReached(reward), isClaimed(index)),
                  .notReachedTextId = texts::notReached};
  return makeClaimRow(row, [this, index] { claim(index); });
}

void CJianghuScoreRewardLayer::claim(int index) {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  if (isWaitingForReply() || !rewards) return;
  playClickSound();

  const _SLotteryScoreAward::Step& reward = rewards->steps[static_cast<size_t>(index)];
  if (isClaimed(index)) return showTip(texts::alreadyClaimed);
  if (!isReached(reward)) return showTip(texts::notReached);
  GameNet::Request(23, ClaimScoreReward, 6)
      .U16(g_events.LotteryData.activity)
      .U32(static_cast<uint32_t>(reward.score))
      .Send(GameNet::Wait::SpinnerAtOnce);
}

// --- Rewards for the rank ---

void CJianghuRankRewardLayer::onNodeLoaded() {
  const auto* hunt = findTreasureHunt();
  const auto* rewards = hunt ? tables().lotteryRankAward.GetSLotteryRankAward(hunt->rankAward) : nullptr;
  if (!rewards) return;

  rewards_ = RowList::createAt(m_pScrollLayer, [rewards](int index) {
    const _SLotteryRankAward::Range& ranks = rewards->ranges[static_cast<size_t>(index)];
    std::string text = GameString(texts::rank) + std::to_string(ranks.best);
    if (ranks.worst != ranks.best) text += "-" + std::to_string(ranks.worst);
    return makeClaimRow({.goods = {Thing::of(ranks.reward)}, .text = text}, {});
  });
  addScrollArrows(*rewards_);
  rewards_->setCount(static_cast<int>(rewards->ranges.size()));
}

}  // namespace Halvorn
