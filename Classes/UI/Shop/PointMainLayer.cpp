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
constexpr uint32_t requiredLevel = 224, nextDrawIn = 1900, noDrawsLeft = 536, drawsLeft = 987;
}

std::string silverDrawText() {
  if (g_player.silverDrawsLeft == 0) return GameString(texts::noDrawsLeft);
  if (g_shop.SilverPointCoolTime > 0) return gameText(texts::nextDrawIn, countdownText(g_shop.SilverPointCoolTime));
  return formatText("%s %d", GameString(texts::drawsLeft), g_player.silverDrawsLeft);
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

  // The beginner's guide waits until the player closes the popup with his first drawn hero. If this popup has
  // disappeared without a tap on its button, the guide continues here.
  completeGuideAction(GuideAction::MeetHero);
}

void CPointMainLayer::updateLayer() {
  constexpr int kDrawsUntilFamiliar = 2;
  const bool isNewToPlayer = g_player.ingotDrawsMade < kDrawsUntilFamiliar;
  const int requiredLevel = levelForIngotDraws();
  const bool canDrawForIngots = g_player.level >= requiredLevel;
  m_pSpriteFirst->setVisible(isNewToPlayer);
  m_pGoldLabel->setText(canDrawForIngots ? freeDrawText() : gameText(texts::requiredLevel, requiredLevel));
  m_pSilverLabel->setText(silverDrawText());

  // Without the panel of the tokens, the draws move down to the middle of the page.
  constexpr float kYWithoutTokens = -78;
  const bool hasTokens = g_player.CountOf(CShoppingMallContentLayer::kToken) > 0;
  ownTokens->setVisible(hasTokens);
  draws->setY(hasTokens ? 0 : kYWithoutTokens);
}

// Returns the lowest level at which players can draw for ingots. The layout contains it, as the tag of the button.
int CPointMainLayer::levelForIngotDraws() const { return gold->tag(); }

void CPointMainLayer::OnBtn_Gold_Click() {
  playClickSound();
  const int requiredLevel = levelForIngotDraws();
  if (g_player.level < requiredLevel) return showTip(texts::requiredLevel, requiredLevel);
  Game::OpenInterface(Page::IngotDraw);
}

void CPointMainLayer::OnBtn_Silver_Click() {
  playClickSound();
  Game::OpenInterface(Page::SilverDraw);
}

}  // namespace Halvorn
