#include "Classes/UI/Events/MonthCardGiftGiftLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t claimed = 413, claim = 420, over = 1134;
}

bool hasCard() { return Data::g_player.vipCards[0] != 0; }

}  // namespace

CMonthCardGiftGiftLayer::CMonthCardGiftGiftLayer() : CBundleEvent(3) {
  onClick("OnBtn_Get_Click", &CMonthCardGiftGiftLayer::OnBtn_Get_Click);
}

void CMonthCardGiftGiftLayer::updateLayer() {
  m_lbRecharge->setVisible(!hasCard());
  if (hasCard()) m_pBtnGet->setTitle(GameString(record().claimed ? texts::claim : texts::claimed));
}

void CMonthCardGiftGiftLayer::OnBtn_Get_Click() {
  if (!hasCard()) return leaveForRecharge();
  if (!goesOn()) return;
  if (record().claimed == 0) return showTip(texts::claimed);
  if (isOver()) return showTip(texts::over);
  GameNet::Request(12, 30, 2).U16(0).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
