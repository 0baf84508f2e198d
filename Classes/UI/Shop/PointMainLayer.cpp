#include "Classes/UI/Shop/PointMainLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/UI/Shop/ShoppingMallContentLayer.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;

namespace texts {
constexpr uint32_t levelTooLow = 224, next = 1900, usedUp = 536, left = 987;
}

std::string goldDraws(int level) {
  return g_player.level < level ? gameText(texts::levelTooLow, level) : freeDrawText();
}

std::string silverDraws() {
  if (g_player.silverDrawsLeft == 0) return GameString(texts::usedUp);
  if (g_shop.SilverPointCoolTime > 0) return gameText(texts::next, countdownText(g_shop.SilverPointCoolTime));
  return formatText("%s %d", GameString(texts::left), +g_player.silverDrawsLeft);
}

}  // namespace

CPointMainLayer::CPointMainLayer() {
  onClick("OnBtn_Gold_Click", &CPointMainLayer::OnBtn_Gold_Click);
  onClick("OnBtn_Silver_Click", &CPointMainLayer::OnBtn_Silver_Click);
  onClick("OnBtn_DuiHuan_Shop", [](engine::Node*) {
    playClickSound();
    openPopup<CShoppingMallContentLayer>();
  });
}

void CPointMainLayer::onEnter() {
  CGameLayer::onEnter();
  completeGuideAction(GuideAction::MeetHero);
}

void CPointMainLayer::updateLayer() {
  constexpr int kFirstDraws = 2;  // which bring more
  m_pSpriteFirst->setVisible(g_player.ingotDrawsMade < kFirstDraws);
  m_pGoldLabel->setText(goldDraws(gold->tag()));
  m_pSilverLabel->setText(silverDraws());
  const bool hasTokens = g_player.CountOf(CShoppingMallContentLayer::kToken) > 0;
  ownTokens->setVisible(hasTokens);
  draws->setY(hasTokens ? 0 : -78);  // in the middle of the page
}

void CPointMainLayer::OnBtn_Gold_Click(engine::Node* sender) {
  playClickSound();
  if (g_player.level < sender->tag()) return showTip(texts::levelTooLow, sender->tag());
  Game::OpenInterface(Page::IngotDraw);
}

void CPointMainLayer::OnBtn_Silver_Click() {
  playClickSound();
  Game::OpenInterface(Page::SilverDraw);
}

}  // namespace Halvorn
