#include "Classes/UI/Events/SerialChargeGiftLayer.h"

#include <algorithm>
#include <array>
#include <span>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

enum BoardEventRequest : uint8_t {
  ClaimForRecharges = 21,
  ClaimForHolidayRecharges = 22,
  ClaimForSpentIngots = 23,
  ClaimForSpentSilver = 24,
  ClaimForSingleRecharge = 29
};

namespace texts {
constexpr uint32_t silver = 199, ingots = 200, yuan = 2179, totalRecharge = 1139, totalSpending = 1192,
                   singleRecharge = 1235, rechargeMore = 212, spendMore = 1193, untilNextReward = 1142,
                   alreadyClaimed = 413, eventOver = 1134;
}

// A board event that this popup can show.
struct Event {
  int id;
  BoardEventRequest claimRequest;
  CSerialChargegift CGameDataManager::* rewards;

  // Ids of texts
  uint32_t conditionText;  // such as "total recharge"
  uint32_t unitText;       // "yuan", "ingots" or "silver"
  // "Recharge another" or "spend another". This text is followed by the amount that the player lacks for the next
  // reward. kNoText if the popup doesn't show this amount.
  uint32_t textBeforeMissingAmount;
};
constexpr uint32_t kNoText = 0;

constexpr std::array kEvents = {
    Event{102, ClaimForRecharges, &CGameDataManager::serialChargegift, texts::totalRecharge, texts::yuan,
          texts::rechargeMore},
    Event{103, ClaimForHolidayRecharges, &CGameDataManager::holidayChargegift, texts::totalRecharge, texts::yuan,
          texts::rechargeMore},
    Event{104, ClaimForSpentIngots, &CGameDataManager::yuanbaoCostGift, texts::totalSpending, texts::ingots,
          texts::spendMore},
    Event{105, ClaimForSpentSilver, &CGameDataManager::silverCostGift, texts::totalSpending, texts::silver,
          texts::spendMore},
    // This event counts only the player's largest recharge. Another recharge of just the missing amount wouldn't bring
    // him the next reward, so the popup doesn't show this amount.
    Event{106, ClaimForSingleRecharge, &CGameDataManager::singleChargegift, texts::singleRecharge, texts::yuan,
          kNoText},
};

// Returns the event with this id, or the first event if the popup can't show the requested one.
const Event& eventWithId(int id) {
  const auto event = std::ranges::find(kEvents, id, &Event::id);
  return event != kEvents.end() ? *event : kEvents.front();
}
const CSerialChargegift& rewardsOf(int eventId) { return tables().*eventWithId(eventId).rewards; }

// Returns null if the event has no reward at this position.
const _SSerialChargegift* findReward(int eventId, int position) {
  return rewardsOf(eventId).GetSSerialChargegiftByID(position);  // expects a position, not an id
}

}  // namespace

CSerialChargeGiftLayer::CSerialChargeGiftLayer() {
  onClick("OnBtn_Charge_Click", [this](engine::Node*) { openRechargeInstead(); });
}

void CSerialChargeGiftLayer::onNodeLoaded() {
  rewardRows_ = RowList::createAt(m_pList, [this](int position) { return makeRow(position); });
  addScrollArrows(*rewardRows_);
}

bool CSerialChargeGiftLayer::isReached(const _SSerialChargegift& reward) const {
  const uint32_t rechargedOrSpent = eventState().progress;
  return rechargedOrSpent >= static_cast<uint32_t>(reward.threshold);
}

bool CSerialChargeGiftLayer::isClaimed(int position) const {
  const auto claimedRewards = static_cast<uint32_t>(eventState().claimed);  // bit n for position n
  return isBitSet(claimedRewards, position);
}

// Returns the first reward that the player has neither reached nor claimed, or null.
const _SSerialChargegift* CSerialChargeGiftLayer::findNextReward() const {
  int position = 0;
  for (const _SSerialChargegift& reward : rewardsOf(id()).rows()) {
    if (!isClaimed(position) && !isReached(reward)) return &reward;
    ++position;
  }
  return nullptr;
}

void CSerialChargeGiftLayer::updateLayer() {
  const Event& event = eventWithId(id());
  rewardRows_->setCount(static_cast<int>(rewardsOf(id()).size()));

  const _SSerialChargegift* nextReward = findNextReward();
  const bool showsMissingAmount = event.textBeforeMissingAmount != kNoText && nextReward;
  m_pTtfNextReward->setVisible(showsMissingAmount);
  m_pBtnCharge->setVisible(!showsMissingAmount);
  if (!showsMissingAmount) return;

  const int64_t missingAmount = nextReward->threshold - int64_t{eventState().progress};
  setText(m_pTtfNextReward, texts::untilNextReward, GameString(event.textBeforeMissingAmount), missingAmount,
          GameString(event.unitText));
}

engine::Ref<engine::Node> CSerialChargeGiftLayer::makeRow(int position) {
  constexpr size_t kShownGoods = 3;
  const Event& event = eventWithId(id());
  const _SSerialChargegift* reward = findReward(id(), position);
  if (!reward) return nullptr;

  const std::string condition =
      formatText("%s\n%d%s", GameString(event.conditionText), reward->threshold, GameString(event.unitText));
  Claim content{.text = condition, .state = Claim::stateOf(isReached(*reward), isClaimed(position))};
  for (const Goods& goods : std::span(reward->rewards).first(kShownGoods)) {
    content.goods.push_back(Thing::of(goods));
  }
  return makeClaimRow(content, [this, position] { claim(position); });
}

void CSerialChargeGiftLayer::claim(int position) {
  const _SSerialChargegift* reward = findReward(id(), position);
  if (!reward) return;
  if (!acceptTap()) return;
  if (isClaimed(position)) return showTip(texts::alreadyClaimed);
  if (!isReached(*reward)) return;
  if (isOver()) return showTip(texts::eventOver);

  GameNet::Request(12, eventWithId(id()).claimRequest, 1)
      .U8(static_cast<uint8_t>(reward->id))
      .Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
