/*
 * Links the three skill book popups through their tabs, of which the popup's own one is disabled.
 */
#include "Classes/UI/Skills/SkillBooks.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/Skills/SkillExchangeLayer.h"
#include "Classes/UI/Skills/SkillFusionLayer.h"
#include "Classes/UI/Skills/SkillLotteryLayer.h"

namespace Halvorn {

SkillBooks::SkillBooks(Tab tab) : tab_(tab) {
  onClick("OnBtn_Lottery_Click", [this](engine::Node*) { open(Draw); });
  onClick("OnBtn_Fuse_Click", [this](engine::Node*) { open(Fuse); });
  onClick("OnBtn_Exchange_Click", [this](engine::Node*) { open(Exchange); });
}

void SkillBooks::onNodeLoaded() {
  m_pBtnLottery->setEnabled(tab_ != Draw);
  m_pBtnFuse->setEnabled(tab_ != Fuse);
  m_pBtnExchange->setEnabled(tab_ != Exchange);
}

void SkillBooks::open(Tab tab) {
  // While a reply is awaited, a tap has no effect, and the present popup stays open.
  if (isWaitingForReply()) return;
  close();
  // The tab doesn't change in between, so just one of these conditions holds.
  if (tab == Draw) openPopup<CSkillLotteryLayer>();
  if (tab == Fuse) openPopup<CSkillFusionLayer>();
  if (tab == Exchange) openPopup<CSkillExchangeLayer>();
}

}  // namespace Halvorn
