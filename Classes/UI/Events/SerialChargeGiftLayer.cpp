#include "Classes/UI/Events/SerialChargeGiftLayer.h"

#include <algorithm>
#include <array>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t silver = 199, ingots = 200, rechargeMore = 212, claimed = 413, yuan = 2179, over = 1134,
                   recharge = 1139, next = 1142, spend = 1192, spendMore = 1193, atOnce = 1235;
}

struct Event {
  int id;
  uint8_t request;
  CSerialChargegift CGameDataManager::* table;
  uint32_t goal, unit, more;  // texts; without a last one the event names no next step
};
constexpr std::array kEvents = {
    Event{102, 21, &CGameDataManager::serialChargegift, texts::recharge, texts::yuan, texts::rechargeMore},
    Event{103, 22, &CGameDataManager::holidayChargegift, texts::recharge, texts::yuan, texts::rechargeMore},
    Event{104, 23, &CGameDataManager::yuanbaoCostGift, texts::spend, texts::ingots, texts::spendMore},
    Event{105, 24, &CGameDataManager::silverCostGift, texts::spend, texts::silver, texts::spendMore},
    Event{106, 29, &CGameDataManager::singleChargegift, texts::atOnce, texts::yuan, 0},
};
const Event& eventOf(int id) {
  const auto event = std::ranges::find(kEvents, id, &Event::id);
  return event != kEvents.end() ? *event : kEvents.front();
}
const CSerialChargegift& tiersOf(int id) { return tables().*eventOf(id).table; }

}  // namespace

CSerialChargeGiftLayer::CSerialChargeGiftLayer() {
  onClick("OnBtn_Charge_Click", [this](engine::Node*) { leaveForRecharge(); });
}

void CSerialChargeGiftLayer::onNodeLoaded() {
  tiers_ = RowList::createAt(m_pList, [this](int tier) { return makeRow(tier); });
  addScrollArrows(*tiers_);
}

void CSerialChargeGiftLayer::updateLayer() {
  const Event& event = eventOf(id());
  const auto& tiers = tiersOf(id());
  tiers_->setCount(static_cast<int>(tiers.size()));

  int index = 0;
  const auto isAhead = [&](const _SSerialChargegift& tier) {
    const bool isClaimed = isMarked(static_cast<uint32_t>(record().claimed), index++);
    return !isClaimed && record().progress < static_cast<uint32_t>(tier.threshold);
  };
  const auto ahead = std::ranges::find_if(tiers.rows(), isAhead);
  const bool named = event.more && ahead != tiers.rows().end();
  m_pTtfNextReward->setVisible(named);
  m_pBtnCharge->setVisible(!named);
  if (!named) return;
  const int64_t missing = ahead->threshold - static_cast<int64_t>(record().progress);
  m_pTtfNextReward->setText(gameText(texts::next, GameString(event.more), missing, GameString(event.unit)));
}

engine::Ref<engine::Node> CSerialChargeGiftLayer::makeRow(int tier) {
  const Event& event = eventOf(id());
  const _SSerialChargegift* row = tiersOf(id()).GetSSerialChargegiftByID(tier);
  if (!row) return nullptr;
  Claim claim{.text = formatText("%s\n%d%s", GameString(event.goal), row->threshold, GameString(event.unit)),
              .state = Claim::stateOf(record().progress >= static_cast<uint32_t>(row->threshold),
                                      isMarked(static_cast<uint32_t>(record().claimed), tier))};
  for (const Goods& goods : std::span(row->rewards).first(3)) {
    claim.goods.push_back(Thing::of(goods));
  }
  return claimRow(claim, [this, tier] { this->claim(tier); });
}

void CSerialChargeGiftLayer::claim(int tier) {
  const _SSerialChargegift* row = tiersOf(id()).GetSSerialChargegiftByID(tier);
  if (!row || !goesOn()) return;
  if (isMarked(static_cast<uint32_t>(record().claimed), tier)) return showTip(texts::claimed);
  if (record().progress < static_cast<uint32_t>(row->threshold)) return;
  if (isOver()) return showTip(texts::over);
  GameNet::Request(12, eventOf(id()).request, 1).U8(static_cast<uint8_t>(row->id)).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
