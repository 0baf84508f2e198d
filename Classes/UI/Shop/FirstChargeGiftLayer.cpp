#include "Classes/UI/Shop/FirstChargeGiftLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {

CFirstChargeGiftLayer::CFirstChargeGiftLayer() {
  onClick("OnBtn_Charge_Click", [](engine::Node*) {
    playClickSound();
    openRecharge();
  });
  onClick("OnBtn_Get_Click", [](engine::Node*) {
    constexpr uint8_t kGift = 1;
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::Request(12, 9, 1).U8(kGift).Send(GameNet::Wait::SpinnerAfterSecond);
  });
}

void CFirstChargeGiftLayer::onNodeLoaded() {
  for (size_t i = 0; i < gifts_.size(); ++i) {
    const Goods& goods = g_sFirstChargeGift[i];
    const Thing thing{.kind = goods.kind, .id = goods.id, .count = goods.count};
    showThing(gifts_[i], thing);
    names_[i]->setText(lookOf(thing).name);
    shrinkToWidth(names_[i], 100);
  }
}

void CFirstChargeGiftLayer::updateLayer() {
  const bool isMade = Data::g_player.firstRecharge >> 4, isTaken = Data::g_player.firstRecharge & 15;
  m_pBtnRec->setVisible(!isMade);
  m_pBtnGet->setVisible(isMade);
  m_pBtnGet->setEnabled(!isTaken);
}

}  // namespace Halvorn
