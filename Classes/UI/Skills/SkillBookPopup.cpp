/*
 * Switches between the popups about skill books: a tap on a tab closes the present popup and opens
 * the chosen one.
 */
#include "Classes/UI/Skills/SkillBookPopup.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/Skills/SkillExchangeLayer.h"
#include "Classes/UI/Skills/SkillFusionLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"

namespace Halvorn {

SkillBookPopup::SkillBookPopup(Tab ownTab) : ownTab_(ownTab) {
  onClick("OnBtn_Lottery_Click", [this](engine::Node*) { openTab(DrawTab); });
  onClick("OnBtn_Fuse_Click", [this](engine::Node*) { openTab(FuseTab); });
  onClick("OnBtn_Exchange_Click", [this](engine::Node*) { openTab(ExchangeTab); });
}

void SkillBookPopup::onNodeLoaded() {
  // The popup's own tab is disabled, so that a tap can't close the popup merely to open it again.
  m_pBtnLottery->setEnabled(ownTab_ != DrawTab);
  m_pBtnFuse->setEnabled(ownTab_ != FuseTab);
  m_pBtnExchange->setEnabled(ownTab_ != ExchangeTab);
}

// Closes this popup, and opens the popup that belongs to the tab.
void SkillBookPopup::openTab(Tab tab) {
  if (isWaitingForReply()) return;
  // From here on, only the parameter is read, so nothing depends on the state of the closed popup.
  close();
  switch (tab) {
    case DrawTab:
      openPopup<CSkillLotteryLayer>();
      break;
    case FuseTab:
      openPopup<CSkillFusionLayer>();
      break;
    case ExchangeTab:
      openPopup<CSkillExchangeLayer>();
      break;
  }
}

}  // namespace Halvorn
