#include "Classes/UI/Events/FoundationGiftLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum BoardEventRequest : uint8_t { BuyFund = 31, ClaimFundReward = 32 };

namespace texts {
constexpr uint32_t levelTooLow = 311, alreadyClaimed = 413, eventOver = 1134, fundIsBought = 1237;
}

// Requirements for buying the fund.
constexpr int kVipLevel = 4;
constexpr uint32_t kPrice = 1000;  // ingots

const CSerialChargegift& rewardTable() { return tables().foundationGift; }

// Returns the reward with this index, or null. In spite of its name, the called function takes an index, not an id.
const _SSerialChargegift* findReward(int index) { return rewardTable().GetSSerialChargegiftByID(index); }

}  // namespace

CFoundationGiftLayer::CFoundationGiftLayer() {
  onClick("OnBtn_Buy_Click", [this](engine::Node*) { buyFund(); });
}

void CFoundationGiftLayer::onNodeLoaded() {
  rewards_ = RowList::createAt(m_pList, [this](int index) { return makeRewardRow(index); });
  addScrollArrows(*rewards_);
}

void CFoundationGiftLayer::updateLayer() {
  rewards_->setCount(static_cast<int>(rewardTable().size()));
  if (isBought()) m_pBtnCharge->setTitle(GameString(texts::fundIsBought));
}

bool CFoundationGiftLayer::isRewardClaimed(int index) const {
  const auto claimedRewards = static_cast<uint32_t>(eventState().claimed);
  return isBitSet(claimedRewards, index);
}

engine::Ref<engine::Node> CFoundationGiftLayer::makeRewardRow(int index) {
  const _SSerialChargegift* reward = findReward(index);
  if (!reward) return nullptr;

  const int32_t ingots = reward->rewards[0].count;  // the fund's rewards consist only of ingots
  Claim claim{.goods = {{.kind = Thing::Ingots, .count = ingots}}, .text = reward->text, .state = Claim::TextOnly};
  // Once the fund is bought, each reward has a button. If the player's level is too low for the reward, a tap on the
  // button shows a tip.
  if (isBought()) claim.state = isRewardClaimed(index) ? Claim::Claimed : Claim::Claimable;
  return makeClaimRow(claim, [this, index] { claimReward(index); });
}

void CFoundationGiftLayer::buyFund() {
  // If the player lacks only the ingots or the VIP level, leads him to the recharge screen: a recharge brings both.
  const bool isForSale = !isBought() && !isOver();
  const bool meetsRequirements = g_player.vipLevel >= kVipLevel && hasIngots(kPrice);
  if (isForSale && !meetsRequirements) return openRechargeInstead();

  if (!acceptTap()) return;
  if (isBought()) return showTip(texts::fundIsBought);
  if (isOver()) return showTip(texts::eventOver);
  GameNet::Request(12, BuyFund).Send(GameNet::Wait::SpinnerAtOnce);
}

void CFoundationGiftLayer::claimReward(int index) {
  const _SSerialChargegift* reward = findReward(index);
  if (!reward) return;
  if (!acceptTap()) return;
  if (isRewardClaimed(index)) return showTip(texts::alreadyClaimed);
  const int32_t requiredLevel = reward->threshold;
  if (g_player.level < requiredLevel) return showTip(texts::levelTooLow);
  if (isOver()) return showTip(texts::eventOver);
  GameNet::Request(12, ClaimFundReward, 1).U8(static_cast<uint8_t>(reward->id)).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
