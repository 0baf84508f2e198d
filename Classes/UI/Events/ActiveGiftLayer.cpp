#include "Classes/UI/Events/ActiveGiftLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

enum BoardEventRequest : uint8_t { BuyPack = 19 };

namespace texts {
constexpr uint32_t buy = 258, alreadyReceived = 413, tooFewIngots = 434, offerEndsIn = 1131, eventIsOver = 1134,
                   purchasesLeft = 1135, soldOut = 1136, goToRecharge = 1321, packsLeft = 1910;
}

constexpr int kRechargeOffer = 1000;  // event id
constexpr int kIconHolders = 6;       // in the layout

}  // namespace

CActiveGiftLayer::CActiveGiftLayer() : CBundleEvent(kIconHolders) {
  onClick("OnBtn_Buy_Click", &CActiveGiftLayer::OnBtn_Buy_Click);
}

bool CActiveGiftLayer::isRechargeOffer() const { return id() == kRechargeOffer; }

void CActiveGiftLayer::build() {
  m_pGoodsBG->setVisible(isRechargeOffer());
  m_pTtfOldPrice->setVisible(!isRechargeOffer());
  m_pTtfNewPrice->setVisible(!isRechargeOffer());
  if (isRechargeOffer()) {
    timeCaption_ = texts::offerEndsIn;
    m_pBtnBuy->setTitle(GameString(texts::goToRecharge));
    return;
  }

  CBundleEvent::build();
  if (row()) showPrices(m_pTtfOldPrice, m_pTtfNewPrice);
}

void CActiveGiftLayer::updateLayer() {
  // An event that has left the list has no numbers any more. The popup then keeps the last ones.
  const bool isListed = record().id != 0;
  if (!isListed) return;

  const bool hasPack = !isRechargeOffer();
  m_pTtfLeftNum->setVisible(hasPack && packsLeft() >= 0);
  m_pTtfLeftNum->setText(formatText("%s: %d", GameString(texts::packsLeft), packsLeft()));
  m_pTtfMyLeftNum->setVisible(hasPack);
  m_pTtfMyLeftNum->setText(gameText(texts::purchasesLeft, purchasesLeft()));
  if (hasPack) m_pBtnBuy->setTitle(GameString(buyButtonText()));
}

uint32_t CActiveGiftLayer::buyButtonText() const {
  if (purchasesLeft() == 0) return texts::alreadyReceived;
  if (packsLeft() <= 0) return texts::soldOut;
  return texts::buy;
}

void CActiveGiftLayer::OnBtn_Buy_Click() {
  if (isRechargeOffer()) return leaveForRecharge();
  if (!row()) return;
  if (!goesOn()) return;
  if (purchasesLeft() == 0) return showTip(texts::alreadyReceived);
  if (packsLeft() <= 0) return showTip(texts::soldOut);
  if (!requireIngots(row()->amount, texts::tooFewIngots)) return;
  if (isOver()) return showTip(texts::eventIsOver);

  const auto eventId = static_cast<uint16_t>(id());
  const bool isSent = GameNet::Request(12, BuyPack, 2).U16(eventId).Send(GameNet::Wait::SpinnerAtOnce);
  if (isSent) ignoreRepeatedTaps();  // the next tap would buy another pack
}

}  // namespace Halvorn
