/*
 * Builds the two reward lists of the current treasure hunt and sends the player's claims. Both
 * lists start from the activity id in g_events.LotteryData, which leads to the hunt's table row
 * and from there to its score or rank rewards. The score list sets its row count again on each
 * updateLayer, while the rank list is filled once on loading. A claim only sends a request and
 * leaves g_events as it is.
 */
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

// Returns the table row with the score rewards of the current treasure hunt, or null if there is no hunt.
const _SLotteryScoreAward* findScoreRewards() {
  const auto* hunt = findTreasureHunt();
  return hunt ? tables().lotteryScoreAward.GetSLotteryScoreAward(hunt->scoreAward) : nullptr;
}

// Widening to signed 64 bits keeps the comparison correct even if the two scores differ in
// signedness.
bool isReached(const _SLotteryScoreAward::Step& reward) { return int64_t{g_events.LotteryData.score} >= reward.score; }
// The bit number is the reward's position in `steps`, starting at 0, so reordering the steps would
// attach the claimed marks to other rewards.
bool isClaimed(int rewardIndex) { return isBitSet(g_events.LotteryData.claimed, rewardIndex); }

}  // namespace

const _SLotteryActivityData* findTreasureHunt() {
  const int eventId = g_events.LotteryData.activity;
  return eventId != 0 ? tables().lotteryActivityData.GetSLotteryActivityData(eventId) : nullptr;
}

bool hasClaimableScoreReward() {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  if (!rewards) return false;

  int rewardIndex = 0;
  for (const _SLotteryScoreAward::Step& reward : rewards->steps) {
    if (isReached(reward) && !isClaimed(rewardIndex)) return true;
    // Counts skipped rewards too, because the index must stay in step with the bits in `claimed`.
    ++rewardIndex;
  }
  return false;
}

// --- Rewards for the score ---

void CJianghuScoreRewardLayer::onNodeLoaded() {
  rewardRows_ = RowList::createAt(m_pScrollLayer, [this](int index) { return makeRow(index); });
  addScrollArrows(*rewardRows_);
}

void CJianghuScoreRewardLayer::updateLayer() {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  rewardRows_->setCount(rewards ? static_cast<int>(rewards->steps.size()) : 0);
}

engine::Ref<engine::Node> CJianghuScoreRewardLayer::makeRow(int rewardIndex) {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  if (!rewards) return nullptr;
  const _SLotteryScoreAward::Step& reward = rewards->steps[static_cast<size_t>(rewardIndex)];
  const Claim content{.goods = {Thing::of(reward.reward)},
                      .text = GameString(texts::score) + std::to_string(reward.score),
                      .state = Claim::stateOf(isReached(reward), isClaimed(rewardIndex)),
                      .notReachedTextId = texts::notReached};
  // Captures the index rather than the reward, so that claim() looks up the table and the player's
  // state afresh at the time of the tap.
  return makeClaimRow(content, [this, rewardIndex] { claim(rewardIndex); });
}

void CJianghuScoreRewardLayer::claim(int rewardIndex) {
  const _SLotteryScoreAward* rewards = findScoreRewards();
  // Comes before the sound, so a tap during a pending request is silently dropped and can't send a
  // second claim.
  if (isWaitingForReply() || !rewards) return;
  playClickSound();

  const _SLotteryScoreAward::Step& reward = rewards->steps[static_cast<size_t>(rewardIndex)];
  if (isClaimed(rewardIndex)) return showTip(texts::alreadyClaimed);
  if (!isReached(reward)) return showTip(texts::notReached);

  // The server finds the reward by its required score.
  GameNet::Request(23, ClaimScoreReward, 6)
      .U16(g_events.LotteryData.activity)
      .U32(static_cast<uint32_t>(reward.score))
      .Send(GameNet::Wait::SpinnerAtOnce);
}

// --- Rewards for the rank ---

namespace {

// Creates the row of the reward for some ranks, such as 4 to 10.
engine::Ref<engine::Node> makeRankRewardRow(const _SLotteryRankAward::Range& ranks) {
  std::string text = GameString(texts::rank) + std::to_string(ranks.best);
  // Ranks 4 to 10 give "4-10", while a range with best and worst both 1 gives just "1".
  if (ranks.worst != ranks.best) text += "-" + std::to_string(ranks.worst);

  // The row has no button, because the server mails the reward at the end of the hunt.
  const Claim content{.goods = {Thing::of(ranks.reward)}, .text = text, .state = Claim::TextOnly};
  return makeClaimRow(content, /*onClaimTapped=*/{});
}

}  // namespace

void CJianghuRankRewardLayer::onNodeLoaded() {
  const auto* hunt = findTreasureHunt();
  const auto* rewards = hunt ? tables().lotteryRankAward.GetSLotteryRankAward(hunt->rankAward) : nullptr;
  if (!rewards) return;

  // The row maker refers to the ranges inside the table row, not to a copy, so that row must
  // outlive the list.
  const auto makeRow = [&ranges = rewards->ranges](int index) {
    return makeRankRewardRow(ranges[static_cast<size_t>(index)]);
  };
  rewardRows_ = RowList::createAt(m_pScrollLayer, makeRow);
  addScrollArrows(*rewardRows_);
  rewardRows_->setCount(static_cast<int>(rewards->ranges.size()));
}

}  // namespace Halvorn
