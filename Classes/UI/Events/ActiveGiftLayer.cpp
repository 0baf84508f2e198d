#include "Classes/UI/Events/ActiveGiftLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

enum BoardEventRequest : uint8_t { BuyPack = 19 };

namespace texts {
constexpr uint32_t buy = 258, alreadyClaimed = 413, tooFewIngots = 434, eventTimeLeft = 1131, eventOver = 1134,
                   purchasesLeft = 1135, soldOut = 1136, goToRecharge = 1321, stock = 1910;
}

constexpr int kTripleRecharge = 1000;  // event id
constexpr int kIconHolders = 6;        // m_pNode0 to m_pNode5

}  // namespace

CActiveGiftLayer::CActiveGiftLayer() : CBundleEvent(kIconHolders) {
  onClick("OnBtn_Buy_Click", &CActiveGiftLayer::OnBtn_Buy_Click);
}

bool CActiveGiftLayer::isTripleRecharge() const { return id() == kTripleRecharge; }

void CActiveGiftLayer::onInitialized() {
  m_pGoodsBG->setVisible(isTripleRecharge());  // picture of the triple recharge
  if (isTripleRecharge()) return showTripleRecharge();

  CBundleEvent::onInitialized();
  if (findEventRow()) showPrices(m_pTtfOldPrice, m_pTtfNewPrice);
}

// Hides the labels of the pack, and makes the button lead to the recharge screen.
void CActiveGiftLayer::showTripleRecharge() {
  m_pTtfOldPrice->setVisible(false);
  m_pTtfNewPrice->setVisible(false);
  m_pTtfLeftNum->setVisible(false);
  m_pTtfMyLeftNum->setVisible(false);

  timeCaption_ = texts::eventTimeLeft;
  m_pBtnBuy->setTitle(GameString(texts::goToRecharge));
}

void CActiveGiftLayer::updateLayer() {
  if (isTripleRecharge()) return;

  // Once the event has left the server's list, its stock and purchases are unknown. The popup keeps the last numbers.
  const bool isListed = eventState().id != 0;
  if (!isListed) return;

  // A negative stock means "sold out", as 0 does, but isn't shown as a number.
  m_pTtfLeftNum->setVisible(stock() >= 0);
  m_pTtfLeftNum->setText(formatText("%s: %d", GameString(texts::stock), stock()));
  m_pTtfMyLeftNum->setText(gameText(texts::purchasesLeft, purchasesLeft()));
  m_pBtnBuy->setTitle(GameString(buyButtonTextId()));
}

uint32_t CActiveGiftLayer::buyButtonTextId() const {
  if (purchasesLeft() == 0) return texts::alreadyClaimed;
  if (stock() <= 0) return texts::soldOut;
  return texts::buy;
}

void CActiveGiftLayer::OnBtn_Buy_Click() {
  if (isTripleRecharge()) return openRechargeInstead();
  const _SActivityConfigData* pack = findEventRow();
  if (!pack) return;
  if (!acceptTap()) return;
  if (purchasesLeft() == 0) return showTip(texts::alreadyClaimed);
  if (stock() <= 0) return showTip(texts::soldOut);
  const int32_t price = pack->amount;
  if (!requireIngots(price, texts::tooFewIngots)) return;
  if (isOver()) return showTip(texts::eventOver);

  const auto eventId = static_cast<uint16_t>(id());
  const bool isSent = GameNet::Request(12, BuyPack, 2).U16(eventId).Send(GameNet::Wait::SpinnerAtOnce);
  if (isSent) ignoreRepeatedTaps();  // the next tap would buy another pack
}

}  // namespace Halvorn
