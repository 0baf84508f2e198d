/*
 * Shows the progress towards the gift and sends the claim. The display and the tap handler both
 * read the recharge and claim state from eventState() and the needed amount from the event's row.
 * A claim changes nothing here by itself: the title follows when updateLayer runs with a new
 * state.
 */
#include "Classes/UI/Events/DayChargeGiftLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

enum BoardEventRequest : uint8_t { ClaimDailyRechargeGift = 20 };

// Values of the event's field `claimed`.
enum GiftState : int32_t { NotClaimed = 0, Claimed = 1 };

namespace texts {
constexpr uint32_t alreadyClaimed = 413, claim = 420, eventOver = 1134, rechargedTooLittle = 1138, missingIngots = 1140;
}

constexpr int kIconHolders = 6;  // m_pNode0 to m_pNode5

}  // namespace

CDayChargeGiftLayer::CDayChargeGiftLayer() : CBundleEvent(kIconHolders) {
  onClick("OnBtn_Buy_Click", &CDayChargeGiftLayer::OnBtn_Buy_Click);
  onClick("OnBtn_Charge_Click", [this](engine::Node*) { openRechargeInstead(); });
}

void CDayChargeGiftLayer::updateLayer() {
  const int32_t giftState = eventState().claimed;
  if (giftState == NotClaimed) m_pBtnBuy->setTitle(GameString(texts::claim));
  if (giftState == Claimed) m_pBtnBuy->setTitle(GameString(texts::alreadyClaimed));

  if (const _SActivityConfigData* event = findEventRow()) showProgress(event->amount);
}

void CDayChargeGiftLayer::showProgress(int64_t neededIngots) {
  // Caps the count at the goal, so that a surplus doesn't show: with 150 ingots of 100, the bar is
  // full, the text says 100/100 and 0 are missing.
  const int64_t countedIngots = std::min<int64_t>(rechargedIngots(), neededIngots);
  // Stays at 100 if no ingots are needed, which also avoids a division by zero.
  float percent = 100;
  if (neededIngots > 0) percent = 100 * static_cast<float>(countedIngots) / static_cast<float>(neededIngots);
  m_pChargeBar->setPercent(percent);
  m_pTtfChargeProcess->setText(formatText("%d/%d", countedIngots, neededIngots));
  m_pTtfLeftCharge->setText(gameText(texts::missingIngots, neededIngots - countedIngots));
}

void CDayChargeGiftLayer::OnBtn_Buy_Click() {
  if (!acceptTap()) return;
  // Refuses every value above NotClaimed, whereas updateLayer sets titles only for two exact
  // values.
  if (eventState().claimed > NotClaimed) return showTip(texts::alreadyClaimed);
  const _SActivityConfigData* event = findEventRow();  // if it is null, only the server checks the recharge
  const bool hasRechargedTooLittle = event && rechargedIngots() < static_cast<uint32_t>(event->amount);
  if (hasRechargedTooLittle) return showTip(texts::rechargedTooLittle);
  if (isOver()) return showTip(texts::eventOver);
  GameNet::Request(12, ClaimDailyRechargeGift).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
