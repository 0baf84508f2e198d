#include "Classes/UI/Shop/SilverPointLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;

namespace texts {
constexpr uint32_t littleSilver = 535, usedUp = 536, tooEarly = 537, next = 1900, now = 2198;
}

}  // namespace

CSilverPointLayer::CSilverPointLayer() { onClick("OnBtn_One_Click", &CSilverPointLayer::OnBtn_One_Click); }

void CSilverPointLayer::updateLayer() {
  const int32_t wait = g_shop.SilverPointCoolTime;
  m_pSpendSilver->setText(std::to_string(drawPrice(GameNet::Draw::ForSilver)));
  m_pPointTime->setText(std::to_string(g_player.silverDrawsLeft));
  if (g_player.silverDrawsLeft == 0) return m_pCDTime->setText(GameString(texts::usedUp));
  m_pCDTime->setText(wait > 0 ? gameText(texts::next, countdownText(wait)) : GameString(texts::now));
}

void CSilverPointLayer::OnBtn_One_Click() {
  if (isWaitingForReply()) return;
  if (!requireSilver(drawPrice(GameNet::Draw::ForSilver), texts::littleSilver)) return;
  if (g_player.silverDrawsLeft == 0) return showTip(texts::usedUp);
  if (g_shop.SilverPointCoolTime > 0) return showTip(texts::tooEarly);
  playClickSound();
  recruit(GameNet::Draw::ForSilver);
}

}  // namespace Halvorn
