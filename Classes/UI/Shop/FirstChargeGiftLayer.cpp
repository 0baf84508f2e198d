#include "Classes/UI/Shop/FirstChargeGiftLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

enum RechargeRequest : uint8_t { ClaimFirstRechargeGift = 9 };

}  // namespace

CFirstChargeGiftLayer::CFirstChargeGiftLayer() {
  onClick("OnBtn_Charge_Click", [](engine::Node*) {
    playClickSound();
    openRecharge();
  });
  onClick("OnBtn_Get_Click", [](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::Request(12, ClaimFirstRechargeGift, 1)
        .U8(1)  // unknown meaning; the test servers ignore it
        .Send(GameNet::Wait::SpinnerAfterSecond);
  });
}

void CFirstChargeGiftLayer::onNodeLoaded() {
  constexpr float kNameWidth = 100;
  for (size_t i = 0; i < rewards_.size(); ++i) {
    const Thing reward = Thing::of(g_sFirstChargeGift[i]);
    showThing(rewards_[i], reward);
    rewardNames_[i]->setText(lookOf(reward).name);
    shrinkToWidth(rewardNames_[i], kNameWidth);
  }
}

void CFirstChargeGiftLayer::updateLayer() {
  // In `firstRecharge`, any of the high four bits means that the player has recharged, and any of the low four bits
  // that he has claimed the gift.
  constexpr uint8_t kHasRecharged = 0xF0, kIsGiftClaimed = 0x0F;
  const bool hasRecharged = (Data::g_player.firstRecharge & kHasRecharged) != 0;
  const bool isGiftClaimed = (Data::g_player.firstRecharge & kIsGiftClaimed) != 0;
  m_pBtnRec->setVisible(!hasRecharged);
  m_pBtnGet->setVisible(hasRecharged);
  m_pBtnGet->setEnabled(!isGiftClaimed);
}

}  // namespace Halvorn
