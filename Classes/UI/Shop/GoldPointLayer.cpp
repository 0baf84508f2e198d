/*
 * Turns taps on the two draw buttons into requests, and fills in the prices, the discount and the
 * text about free draws. Both buttons go through drawHeroes, which checks the player's ingots
 * against the same drawPrice that updateLayer shows.
 */
#include "Classes/UI/Shop/GoldPointLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
namespace {

using GameNet::Draw;

namespace texts {
constexpr uint32_t tooFewIngots = 534;
}

}  // namespace

CGoldPointLayer::CGoldPointLayer() {
  onClick("OnBtn_One_Click", [this](engine::Node*) { drawHeroes(Draw::ForIngots); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { drawHeroes(Draw::TenForIngots); });
}

void CGoldPointLayer::onEnter() {
  CGameLayer::onEnter();
  completeGuideAction(GuideAction::OpenIngotDraw);
}

void CGoldPointLayer::updateLayer() {
  m_pSpendGold->setText(std::to_string(drawPrice(Draw::ForIngots)));
  m_pSpendGoldTen->setText(std::to_string(drawPrice(Draw::TenForIngots)));
  discount->setText(discountText());
  m_pCDTime->setText(freeDrawText());
}

void CGoldPointLayer::drawHeroes(Draw kind) {
  // While a reply is pending, a tap does nothing, so it can't request a second draw.
  if (isWaitingForReply()) return;
  if (!requireIngots(drawPrice(kind), texts::tooFewIngots)) return;
  playClickSound();
  recruit(kind);
}

}  // namespace Halvorn
