#include "Classes/UI/Events/MonthCardGiftGiftLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

enum BoardEventRequest : uint8_t { ClaimMonthCardGift = 30 };

namespace texts {
constexpr uint32_t alreadyClaimed = 413, claim = 420, eventOver = 1134;
}

constexpr int kIconHolders = 3;  // m_pNode0 to m_pNode2

bool hasMonthCard() {
  const uint16_t monthCard = Data::g_player.vipCards[0];
  return monthCard != 0;
}

// In spite of the field's name, `claimed` is 0 for a claimed gift and 1 for an unclaimed one in this event.
bool isClaimed(const GameNet::_SActivityConfigInfo& event) { return event.claimed == 0; }

}  // namespace

CMonthCardGiftGiftLayer::CMonthCardGiftGiftLayer() : CBundleEvent(kIconHolders) {
  onClick("OnBtn_Get_Click", &CMonthCardGiftGiftLayer::OnBtn_Get_Click);
}

void CMonthCardGiftGiftLayer::updateLayer() {
  m_lbRecharge->setVisible(!hasMonthCard());
  if (!hasMonthCard()) return;  // the button keeps its title from the layout, "recharge"
  m_pBtnGet->setTitle(GameString(isClaimed(eventState()) ? texts::alreadyClaimed : texts::claim));
}

void CMonthCardGiftGiftLayer::OnBtn_Get_Click() {
  if (!hasMonthCard()) return openRechargeInstead();
  if (!acceptTap()) return;
  if (isClaimed(eventState())) return showTip(texts::alreadyClaimed);
  if (isOver()) return showTip(texts::eventOver);

  constexpr uint16_t kIgnoredByServer = 0;
  GameNet::Request(12, ClaimMonthCardGift, 2).U16(kIgnoredByServer).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
