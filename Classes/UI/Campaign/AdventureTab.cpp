/*
 * Switches a tab between its entrance and its content through the visibility of two nodes, which
 * isEntered() reads back. A tap on the entrance button runs the checks in enter, and a failed
 * check leaves the entrance in place.
 */
#include "Classes/UI/Campaign/AdventureTab.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t opensAtLevel = 214, sameHeroTwice = 592;
}

}  // namespace

AdventureTab::AdventureTab(int requiredLevel) {
  onClick("OnBtn_Enter_Click", [this, requiredLevel](engine::Node*) { enter(requiredLevel); });
}

void AdventureTab::enter(int requiredLevel) {
  if (isWaitingForReply()) return;
  playClickSound();
  // The level comes first, so a player below it gets this tip and not a second one from
  // requireEntry.
  if (!requirePlayerLevel(requiredLevel)) return;
  if (!requireEntry()) return;

  m_pEntry->setVisible(false);
  m_pInside->setVisible(true);
  // The nodes are switched before these calls, so isEntered() already returns true in onEntered
  // and updateLayer.
  onEntered();
  updateLayer();
}

void AdventureTab::showEntrance() {
  m_pEntry->setVisible(true);
  m_pInside->setVisible(false);
}

bool requirePlayerLevel(int level) {
  if (Data::g_player.level >= level) return true;
  ShowSystemTips(formatText("%d%s", level, GameString(texts::opensAtLevel)));
  return false;
}

bool requireDifferentHeroes() {
  const bool hasDuplicate = CTools::checkHasSamePet() != 0;
  if (hasDuplicate) showTip(texts::sameHeroTwice);
  return !hasDuplicate;
}

}  // namespace Halvorn
