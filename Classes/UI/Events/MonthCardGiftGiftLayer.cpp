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

constexpr int kIconHolders = 3;  // nodes for icons in the layout

bool hasMonthCard() {
  const uint16_t monthCard = Data::g_player.vipCards[0];
  return monthCard != 0;
}

// In this event, the field `claimed` means the opposite of its name: it is 0 if the player has claimed the gift, and 1
// if he hasn't.
bool isClaimed(const GameNet::_SActivityConfigInfo& event) { return event.claimed == 0; }

}  // namespace

CMonthCardGiftGiftLayer::CMonthCardGiftGiftLayer() : CBundleEvent(kIconHolders) {
  onClick("OnBtn_Get_Click", &CMonthCardGiftGiftLayer::OnBtn_Get_Click);
}

void CMonthCardGiftGiftLayer::updateLayer() {
  m_lbRecharge->setVisible(!hasMonthCard());
  if (!hasMonthCard()) return;  // the button then has the title "recharge" from the layout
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
