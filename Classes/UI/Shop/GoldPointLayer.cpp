#include "Classes/UI/Shop/GoldPointLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
namespace {

constexpr uint32_t kFewIngots = 534;

}  // namespace

CGoldPointLayer::CGoldPointLayer() {
  onClick("OnBtn_One_Click", [this](engine::Node*) { drawLots(GameNet::Draw::ForIngots); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { drawLots(GameNet::Draw::TenForIngots); });
}

void CGoldPointLayer::onEnter() {
  CGameLayer::onEnter();
  completeGuideAction(GuideAction::OpenIngotDraw);
}

void CGoldPointLayer::updateLayer() {
  m_pSpendGold->setText(std::to_string(drawPrice(GameNet::Draw::ForIngots)));
  m_pSpendGoldTen->setText(std::to_string(drawPrice(GameNet::Draw::TenForIngots)));
  discount->setText(discountText());
  m_pCDTime->setText(freeDrawText());
}

void CGoldPointLayer::drawLots(GameNet::Draw kind) {
  if (isWaitingForReply()) return;
  if (!requireIngots(drawPrice(kind), kFewIngots)) return;
  playClickSound();
  recruit(kind);
}

}  // namespace Halvorn
