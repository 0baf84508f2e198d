/*
 * Fills the reward icons once after loading, while updateLayer chooses the button's title. The
 * title and the tap both depend on hasRecharged(), so the button does what it says.
 */
#include "Classes/UI/Events/FirstChargeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/GoodsTips.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

enum RechargeRequest : uint8_t { ClaimFirstRechargeGift = 9 };

namespace texts {
constexpr uint32_t claim = 1218, goToRecharge = 1219;
}

bool hasRecharged() {
  constexpr uint8_t kRechargedBits = 0xF0;  // the player has recharged if any of them is set
  // Tests only the upper four bits: 0x10 counts as a recharge, 0x0F doesn't.
  return (Data::g_player.firstRecharge & kRechargedBits) != 0;
}

}  // namespace

CFirstChargeLayer::CFirstChargeLayer() { onClick("OnBtn_Charge_Click", &CFirstChargeLayer::OnBtn_Charge_Click); }

void CFirstChargeLayer::onNodeLoaded() {
  // The holders set the number of steps, so the gift table needs at least as many entries.
  for (size_t i = 0; i < rewards_.size(); ++i) {
    showRewardWithBubble(rewards_[i], Thing::of(g_sFirstChargeGift[i]));
  }
}

void CFirstChargeLayer::updateLayer() {
  m_pBtnCharge->setTitle(GameString(hasRecharged() ? texts::claim : texts::goToRecharge));
}

void CFirstChargeLayer::OnBtn_Charge_Click() {
  if (isWaitingForReply()) return;
  // The popup closes on both paths, before the recharge screen opens or the claim is sent.
  close();
  if (!hasRecharged()) return openRecharge();

  Request(12, ClaimFirstRechargeGift, 1)
      .U8(1)  // unknown meaning; the test servers ignore it
      .Send(Wait::SpinnerAfterSecond);
  report("首充礼包奖励", {{"title", "首充礼包奖励"}});
}

}  // namespace Halvorn
