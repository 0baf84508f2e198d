#include "Classes/UI/Shop/GoldPointLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"

namespace Halvorn {
namespace {

using Data::g_shop;

namespace texts {
constexpr uint32_t fewIngots = 534, freeNow = 1899, next = 1900;
}

}  // namespace

CGoldPointLayer::CGoldPointLayer() {
  onClick("OnBtn_One_Click", [this](engine::Node*) { drawLots(GameNet::Draw::ForIngots); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { drawLots(GameNet::Draw::TenForIngots); });
}

void CGoldPointLayer::onEnter() {
  CGameLayer::onEnter();
  passGuide(GuideAction::OpenGoldDraw);
}

void CGoldPointLayer::updateLayer() {
  m_pSpendGold->setText(std::to_string(drawPrice(GameNet::Draw::ForIngots)));
  m_pSpendGoldTen->setText(std::to_string(drawPrice(GameNet::Draw::TenForIngots)));
  discount->setText(discountText());
  const int32_t wait = g_shop.GoldPointCoolTime;
  m_pCDTime->setText(wait > 0 ? gameText(texts::next, countdownText(wait)) : GameString(texts::freeNow));
}

void CGoldPointLayer::drawLots(GameNet::Draw kind) {
  if (busy()) return;
  if (!canPayIngots(drawPrice(kind), texts::fewIngots)) return;
  click();
  recruit(kind);
}

}  // namespace Halvorn
