#include "Classes/UI/Campaign/BattleOffLineResultLayer.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/UI/People/OpenFunctionLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t place = 1041;
}

}  // namespace

CBattleOffLineResultLayer::CBattleOffLineResultLayer() {
  onClick("OnBtn_HighShop_Click", &CBattleOffLineResultLayer::OnBtn_HighShop_Click);
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    close();
    announceNewFunction();  // the rewards may have raised the player's level
  });
}

void CBattleOffLineResultLayer::updateLayer() {
  // The close button in the corner would cover buttons of the hub. At a login, the popup can open just when the player
  // taps one of them. This tap would then close the popup before he has read it.
  cornerCloseButton_->setVisible(false);

  m_lbTitle->setText(result_.title);
  m_lbMapName->setText(result_.place.empty() ? "" : GameString(texts::place) + result_.place);
  showAmounts();
  m_lbFindThing->setText(GameString(result_.listCaptionTextId));
  showLines();

  constexpr float kCloseButtonX = 340;  // beside the shop button
  m_BtnHighShop->setVisible(result_.offersTreasureShop);
  if (result_.offersTreasureShop) m_BtnClose->setX(kCloseButtonX);
}

// Shows the amounts in two columns.
void CBattleOffLineResultLayer::showAmounts() {
  constexpr size_t kColumns = 2;
  constexpr float kRowHeight = 30;
  const engine::Size size = m_pAmounts->size();
  const float columnWidth = size.width / kColumns;

  m_pAmounts->removeAllChildren();
  for (size_t i = 0; i < result_.amounts.size(); ++i) {
    const auto node = engine::readLayout("layout/zd/SweepAmount.layout");
    if (!node) return;

    const auto column = static_cast<float>(i % kColumns);
    const auto row = static_cast<float>(i / kColumns);
    node->setPosition(column * columnWidth, size.height - (row + 1) * kRowHeight);
    setChildText(*node, "caption", GameString(result_.amounts[i].captionTextId));
    setChildText(*node, "value", result_.amounts[i].format());
    m_pAmounts->addChild(node);
  }
}

// Shows the lines of the list below each other. The list keeps its scroll position.
void CBattleOffLineResultLayer::showLines() {
  constexpr float kMargin = 14;
  const engine::Size listSize = m_pResultLayer->size();

  // The origin of the column is its top left corner, so the lines have negative y coordinates.
  const auto column = engine::Node::create();
  float height = kMargin;
  for (const LogLine& line : result_.lines) {
    const auto node = createLogLine(line, listSize.width - 2 * kMargin);
    height += node->size().height;
    node->setPosition(kMargin, -height);
    column->addChild(node);
  }
  height += kMargin;

  m_pResultLayer->content()->removeAllChildren();
  m_pResultLayer->resizeContentKeepingPlace({listSize.width, std::max(height, listSize.height)});
  column->setPosition(0, m_pResultLayer->contentSize().height);
  m_pResultLayer->content()->addChild(column);
}

// Opens the shop for VIPs on the page of the mall.
void CBattleOffLineResultLayer::OnBtn_HighShop_Click() {
  close();
  Game::OpenInterface(Page::Mall);
  Screens::openSharedPopup(Screens::SharedPopup::TreasureShop);
}

}  // namespace Halvorn
