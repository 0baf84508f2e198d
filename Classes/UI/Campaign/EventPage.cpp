/*
 * Switches an event page from its entrance picture to its inside. The tap handler changes the
 * visibility before it calls entered() and updateLayer(), so both already find isInside() true.
 */
#include "Classes/UI/Campaign/EventPage.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

EventPage::EventPage(int level) {
  onClick("OnBtn_Enter_Click", [this, level](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    // hasLevel comes first, so a player below the level gets its tip and mayEnter isn't asked.
    if (!hasLevel(level) || !mayEnter()) return;
    m_pEntry->setVisible(false);
    m_pInside->setVisible(true);
    entered();
    updateLayer();
  });
}

void EventPage::showPicture() {
  m_pEntry->setVisible(true);
  m_pInside->setVisible(false);
}

bool hasLevel(int level) {
  constexpr uint32_t kOpens = 214;
  if (Data::g_player.level >= level) return true;
  ShowSystemTips(formatText("%d%s", level, GameString(kOpens)));
  return false;
}

bool canLineupFight() {
  constexpr uint32_t kSameHero = 592;
  const bool isTwice = CTools::checkHasSamePet() != 0;
  if (isTwice) showTip(kSameHero);
  return !isTwice;
}

}  // namespace Halvorn
