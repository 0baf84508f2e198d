#include "Classes/UI/Events/ActiveGiftLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t buy = 258, bought = 413, poor = 434, offerEnds = 1131, stock = 1910, over = 1134, myLeft = 1135,
                   soldOut = 1136, toRecharge = 1321;
}

constexpr int kRechargeOffer = 1000;

}  // namespace

CActiveGiftLayer::CActiveGiftLayer() : CBundleEvent(6) {
  onClick("OnBtn_Buy_Click", &CActiveGiftLayer::OnBtn_Buy_Click);
}

bool CActiveGiftLayer::isRechargeOffer() const { return id() == kRechargeOffer; }

void CActiveGiftLayer::build() {
  m_pGoodsBG->setVisible(isRechargeOffer());
  m_pTtfOldPrice->setVisible(!isRechargeOffer());
  m_pTtfNewPrice->setVisible(!isRechargeOffer());
  if (isRechargeOffer()) {
    timeCaption_ = texts::offerEnds;
    return m_pBtnBuy->setTitle(GameString(texts::toRecharge));
  }
  CBundleEvent::build();
  if (!row()) return;
  showPrices(m_pTtfOldPrice, m_pTtfNewPrice);
}

void CActiveGiftLayer::updateLayer() {
  if (record().id == 0) return;  // it is over, and stays as it was
  const uint32_t mine = record().progress;
  const int32_t stock = record().claimed;
  m_pTtfLeftNum->setVisible(!isRechargeOffer() && stock >= 0);
  m_pTtfLeftNum->setText(formatText("%s: %d", GameString(texts::stock), stock));
  m_pTtfMyLeftNum->setVisible(!isRechargeOffer());
  m_pTtfMyLeftNum->setText(gameText(texts::myLeft, mine));
  if (isRechargeOffer()) return;
  const bool isSoldOut = mine > 0 && stock <= 0;
  m_pBtnBuy->setTitle(GameString(mine == 0 ? texts::bought : isSoldOut ? texts::soldOut : texts::buy));
}

void CActiveGiftLayer::OnBtn_Buy_Click() {
  if (isRechargeOffer()) return leaveForRecharge();
  if (!row() || !goesOn()) return;
  if (record().progress == 0) return showTip(texts::bought);
  if (record().claimed <= 0) return showTip(texts::soldOut);
  if (!requireIngots(row()->amount, texts::poor)) return;
  if (isOver()) return showTip(texts::over);
  if (GameNet::Request(12, 19, 2).U16(static_cast<uint16_t>(id())).Send(GameNet::Wait::SpinnerAtOnce))
    ignoreRepeatedTaps();
}

}  // namespace Halvorn
