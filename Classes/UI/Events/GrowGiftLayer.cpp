#include "Classes/UI/Events/GrowGiftLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/WelfareTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/GoodsTips.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

enum GiftRequest : uint8_t { ClaimSecondRechargeGift = 60 };

// Values of the player's `growGift`.
enum GiftState : uint8_t { Locked = 0, Claimable = 1, Claimed = 2 };

namespace texts {
constexpr uint32_t claim = 1218, goToRecharge = 1219;
}

}  // namespace

CGrowGiftLayer::CGrowGiftLayer() { onClick("OnBtn_Charge_Click", &CGrowGiftLayer::OnBtn_Charge_Click); }

void CGrowGiftLayer::onNodeLoaded() { showRewardWithBubble(m_pItemNode0, Thing::of(g_sGrowGift[0])); }

// Updates the title of the button. After the player has claimed the gift, the title stays as it is.
void CGrowGiftLayer::updateLayer() {
  if (g_player.growGift == Locked) m_pBtnCharge->setTitle(GameString(texts::goToRecharge));
  if (g_player.growGift == Claimable) m_pBtnCharge->setTitle(GameString(texts::claim));
}

void CGrowGiftLayer::OnBtn_Charge_Click() {
  if (isWaitingForReply()) return;
  if (g_player.growGift >= Claimed) return playClickSound();  // there is nothing left to claim

  close();
  if (g_player.growGift == Locked) return openRecharge();
  Request(2, ClaimSecondRechargeGift).Send(Wait::SpinnerAfterSecond);
  report("成长礼包奖励", {{"title", "成长礼包奖励"}});
}

}  // namespace Halvorn
