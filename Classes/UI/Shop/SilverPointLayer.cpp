/*
 * Shows the price, the remaining draws and the waiting time for silver, and requests a draw when
 * the player taps the button. The label and the tap handler read the same counter and cooldown, so
 * their answers agree. The timer of the base class repeats updateLayer() each second.
 */
#include "Classes/UI/Shop/SilverPointLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;

namespace texts {
constexpr uint32_t tooLittleSilver = 535, noDrawsLeft = 536, tooEarly = 537, nextDrawIn = 1900, drawPossibleNow = 2198;
}

// Returns a text that says when the player can draw again.
std::string nextDrawText() {
  // Checked before the cooldown, so that no countdown appears when no draws are left.
  if (g_player.silverDrawsLeft == 0) return GameString(texts::noDrawsLeft);
  if (g_shop.SilverPointCoolTime <= 0) return GameString(texts::drawPossibleNow);
  return gameText(texts::nextDrawIn, countdownText(g_shop.SilverPointCoolTime));
}

}  // namespace

CSilverPointLayer::CSilverPointLayer() { onClick("OnBtn_One_Click", &CSilverPointLayer::OnBtn_One_Click); }

void CSilverPointLayer::updateLayer() {
  m_pSpendSilver->setText(std::to_string(drawPrice(GameNet::Draw::ForSilver)));
  m_pPointTime->setText(std::to_string(g_player.silverDrawsLeft));
  m_pCDTime->setText(nextDrawText());
}

void CSilverPointLayer::OnBtn_One_Click() {
  if (isWaitingForReply()) return;
  // The first failed check decides the tip: a player without enough silver learns that first, even
  // if he has no draws left.
  if (!requireSilver(drawPrice(GameNet::Draw::ForSilver), texts::tooLittleSilver)) return;
  if (g_player.silverDrawsLeft == 0) return showTip(texts::noDrawsLeft);
  if (g_shop.SilverPointCoolTime > 0) return showTip(texts::tooEarly);
  playClickSound();
  recruit(GameNet::Draw::ForSilver);
}

}  // namespace Halvorn
