#include "Classes/UI/Shop/GoldPointLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/UI/Shop/Recruiting.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_shop;

namespace texts {
constexpr uint32_t title = 1902, fewIngots = 534, freeNow = 1899, next = 1900;
}

bool isFree() { return g_shop.GoldPointCoolTime == 0 || g_guide.GuideId == 1105; }

}  // namespace

CGoldPointLayer::CGoldPointLayer() {
  onClick("OnBtn_One_Click", &CGoldPointLayer::OnBtn_One_Click);
  onClick("OnBtn_Ten_Click", &CGoldPointLayer::OnBtn_Ten_Click);
  onClick("OnBtn_Close_Click", [](engine::Node*) {
    click();
    Game::OpenInterface(Page::Recruitment);
  });
}

void CGoldPointLayer::onNodeLoaded() {
  schedule("countdown", [this](float) { updateLayer(); }, {.interval = 1});
}

void CGoldPointLayer::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->ShowPageBars(texts::title, 0);
  if (g_guide.GuideId == 1105) guideTo(1106);
  updateLayer();
}

void CGoldPointLayer::onExit() {
  Game::g_RootScene->HideBars();
  CGameLayer::onExit();
}

void CGoldPointLayer::updateLayer() {
  const SPointMoneyInfo& prices = recruitPrices(Recruits::ForIngots);
  m_pSpendGold->setText(std::to_string(isFree() ? 0 : prices.price));
  m_pSpendGoldTen->setText(std::to_string(prices.tenPrice));
  m_pCDTime->setText(isFree() ? GameString(texts::freeNow)
                              : gameText(texts::next, countdownText(g_shop.GoldPointCoolTime)));
}

void CGoldPointLayer::OnBtn_One_Click() {
  if (busy()) return;
  const auto price = static_cast<uint32_t>(recruitPrices(Recruits::ForIngots).price);
  if (!isFree() && g_player.ingots < price) return tip(texts::fewIngots);
  click();
  recruit(GameNet::Draw::ForIngots);
}

void CGoldPointLayer::OnBtn_Ten_Click() {
  if (busy()) return;
  const auto price = static_cast<uint32_t>(recruitPrices(Recruits::ForIngots).tenPrice);
  if (g_player.ingots < price) return tip(texts::fewIngots);
  click();
  recruit(GameNet::Draw::TenForIngots);
}

}  // namespace Halvorn
