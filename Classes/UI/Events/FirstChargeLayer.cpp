#include "Classes/UI/Events/FirstChargeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/Data/WelfareTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/GoodsTips.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t claim = 1218, toRecharge = 1219;
}

bool hasRecharged() { return g_player.firstRecharge >> 4; }

}  // namespace

CFirstChargeLayer::CFirstChargeLayer() {
  for (const char* name : {"m_pItemNode0", "m_pItemNode1", "m_pItemNode2", "m_pItemNode3", "m_pItemNode4",
                           "m_pItemNode5", "m_pItemNode6", "m_pItemNode7"}) {
    slots_.emplace_back(this, name);
  }
  onClick("OnBtn_Charge_Click", &CFirstChargeLayer::OnBtn_Charge_Click);
}

void CFirstChargeLayer::onNodeLoaded() {
  for (size_t i = 0; i < slots_.size(); ++i) {
    showExplained(slots_[i], Thing::of(g_sFirstChargeGift[i]));
  }
}

void CFirstChargeLayer::updateLayer() {
  m_pBtnCharge->setTitle(GameString(hasRecharged() ? texts::claim : texts::toRecharge));
}

void CFirstChargeLayer::OnBtn_Charge_Click() {
  if (isWaitingForReply()) return;
  close();
  if (!hasRecharged()) return openRecharge();
  Request(12, 9, 1).U8(1).Send(Wait::SpinnerAfterSecond);
  report("首充礼包奖励", {{"title", "首充礼包奖励"}});
}

CGrowGiftLayer::CGrowGiftLayer() { onClick("OnBtn_Charge_Click", &CGrowGiftLayer::OnBtn_Charge_Click); }

void CGrowGiftLayer::onNodeLoaded() { showExplained(m_pItemNode0, Thing::of(g_sGrowGift[0])); }

void CGrowGiftLayer::updateLayer() {
  if (g_player.growGift <= 1) m_pBtnCharge->setTitle(GameString(g_player.growGift ? texts::claim : texts::toRecharge));
}

void CGrowGiftLayer::OnBtn_Charge_Click() {
  enum State { Locked, Claimable };
  if (isWaitingForReply()) return;
  if (g_player.growGift > Claimable) return playClickSound();
  close();
  if (g_player.growGift == Locked) return openRecharge();
  Request(2, 60).Send(Wait::SpinnerAfterSecond);
  report("成长礼包奖励", {{"title", "成长礼包奖励"}});
}

}  // namespace Halvorn
