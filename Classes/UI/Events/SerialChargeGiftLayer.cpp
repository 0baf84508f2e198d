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

namespace texts {
constexpr uint32_t silver = 199, ingots = 200, yuan = 2179, totalRecharge = 1139, totalSpending = 1192,
                   singleRecharge = 1235, rechargeMore = 212, spendMore = 1193, untilNextReward = 1142,
                   alreadyClaimed = 413, eventOver = 1134;
}

// A board event that this popup can show.
struct Event {
  int id;
  uint8_t claimRequest;  // sub id
  CSerialChargegift CGameDataManager::* rewards;

  // Text ids
  uint32_t condition;  // such as "total recharge"
  uint32_t unit;       // yuan, ingots or silver

  // "Recharge" or "spend another", in the line that says how much the player lacks for the next reward. 0 if the popup
  // doesn't show this line.
  uint32_t rechargeOrSpendMore;
};
constexpr std::array kEvents = {
    Event{102, 21, &CGameDataManager::serialChargegift, texts::totalRecharge, texts::yuan, texts::rechargeMore},
    Event{103, 22, &CGameDataManager::holidayChargegift, texts::totalRecharge, texts::yuan, texts::rechargeMore},
    Event{104, 23, &CGameDataManager::yuanbaoCostGift, texts::totalSpending, texts::ingots, texts::spendMore},
    Event{105, 24, &CGameDataManager::silverCostGift, texts::totalSpending, texts::silver, texts::spendMore},
    // This event counts only the largest single recharge, so recharging the missing amount wouldn't help.
    Event{106, 29, &CGameDataManager::singleChargegift, texts::singleRecharge, texts::yuan, 0},
};

// Returns the first event if this popup can't show the one with this id.
const Event& eventWithId(int id) {
  const auto event = std::ranges::find(kEvents, id, &Event::id);
  return event != kEvents.end() ? *event : kEvents.front();
}
const CSerialChargegift& rewardsOf(int eventId) { return tables().*eventWithId(eventId).rewards; }

}  // namespace

CSerialChargeGiftLayer::CSerialChargeGiftLayer() {
  onClick("OnBtn_Charge_Click", [this](engine::Node*) { openRechargeInstead(); });
}

void CSerialChargeGiftLayer::onNodeLoaded() {
  rewards_ = RowList::createAt(m_pList, [this](int index) { return makeRow(index); });
  addScrollArrows(*rewards_);
}

bool CSerialChargeGiftLayer::isReached(const _SSerialChargegift& reward) const {
  return eventState().progress >= static_cast<uint32_t>(reward.threshold);
}

bool CSerialChargeGiftLayer::isClaimed(int position) const {
  const auto claimedRewards = static_cast<uint32_t>(eventState().claimed);
  return isBitSet(claimedRewards, position);
}

// Returns the first reward that the player has neither claimed nor reached, or null.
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
  rewards_->setCount(static_cast<int>(rewardsOf(id()).size()));

  const _SSerialChargegift* nextReward = findNextReward();
  const bool showsMissingAmount = event.rechargeOrSpendMore != 0 && nextReward;
  m_pTtfNextReward->setVisible(showsMissingAmount);
  m_pBtnCharge->setVisible(!showsMissingAmount);
  if (!showsMissingAmount) return;

  const int64_t missingAmount = nextReward->threshold - int64_t{eventState().progress};
  setText(m_pTtfNextReward, texts::untilNextReward, GameString(event.rechargeOrSpendMore), missingAmount,
          GameString(event.unit));
}

engine::Ref<engine::Node> CSerialChargeGiftLayer::makeRow(int position) {
  constexpr size_t kShownGoods = 3;
  const Event& event = eventWithId(id());
  const _SSerialChargegift* reward = rewardsOf(id()).GetSSerialChargegiftByID(position);
  if (!reward) return nullptr;

  Claim row{.text = formatText("%s\n%d%s", GameString(event.condition), reward->threshold, GameString(event.unit)),
            .state = Claim::stateOf(isReached(*reward), isClaimed(position))};
  for (const Goods& goods : std::span(reward->rewards).first(kShownGoods)) {
    row.goods.push_back(Thing::of(goods));
  }
  return makeClaimRow(row, [this, position] { claim(position); });
}

void CSerialChargeGiftLayer::claim(int position) {
  const _SSerialChargegift* reward = rewardsOf(id()).GetSSerialChargegiftByID(position);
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
