#include "Classes/UI/Events/JianghuRewards.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t claimed = 413, rank = 926, score = 1340, tooFew = 1343;
}

}  // namespace

const _SLotteryActivityData* huntOf(int activity) {
  return activity ? tables().lotteryActivityData.GetSLotteryActivityData(activity) : nullptr;
}

const _SLotteryScoreAward* scoreAwardOfHunt() {
  const auto* hunt = huntOf(g_events.LotteryData.activity);
  return hunt ? tables().lotteryScoreAward.GetSLotteryScoreAward(hunt->scoreAward) : nullptr;
}

void CJianghuScoreRewardLayer::onNodeLoaded() {
  steps_ = RowList::createAt(m_pScrollLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*steps_);
}

void CJianghuScoreRewardLayer::updateLayer() {
  steps_->setCount(scoreAwardOfHunt() ? CLotteryScoreAward::GetSLotteryScoreAwardSize() : 0);
}

engine::Ref<engine::Node> CJianghuScoreRewardLayer::makeRow(int index) {
  const auto& step = scoreAwardOfHunt()->steps[static_cast<size_t>(index)];
  const bool isReached = step.score <= static_cast<int64_t>(g_events.LotteryData.score);
  const Claim claim{.goods = {Thing::of(step.reward)},
                    .text = GameString(texts::score) + std::to_string(step.score),
                    .state = Claim::stateOf(isReached, isMarked(g_events.LotteryData.claimed, index)),
                    .aheadText = texts::tooFew};
  return claimRow(claim, [this, index] { this->claim(index); });
}

void CJianghuScoreRewardLayer::claim(int index) {
  const _SLotteryScoreAward* award = scoreAwardOfHunt();
  if (isWaitingForReply() || !award) return;
  playClickSound();
  const int32_t score = award->steps[static_cast<size_t>(index)].score;
  if (isMarked(g_events.LotteryData.claimed, index)) return showTip(texts::claimed);
  if (score > static_cast<int64_t>(g_events.LotteryData.score)) return showTip(texts::tooFew);
  GameNet::Request(23, 4, 6)
      .U16(g_events.LotteryData.activity)
      .U32(static_cast<uint32_t>(score))
      .Send(GameNet::Wait::SpinnerAtOnce);
}

void CJianghuRankRewardLayer::onNodeLoaded() {
  const auto* hunt = huntOf(g_events.LotteryData.activity);
  const auto* award = hunt ? tables().lotteryRankAward.GetSLotteryRankAward(hunt->rankAward) : nullptr;
  if (!award) return;
  ranges_ = RowList::createAt(m_pScrollLayer, [award](int index) {
    const auto& range = award->ranges[static_cast<size_t>(index)];
    std::string text = GameString(texts::rank) + std::to_string(range.best);
    if (range.worst != range.best) text += "-" + std::to_string(range.worst);
    return claimRow({.goods = {Thing::of(range.reward)}, .text = text}, {});
  });
  addScrollArrows(*ranges_);
  ranges_->setCount(static_cast<int>(award->ranges.size()));
}

}  // namespace Halvorn
