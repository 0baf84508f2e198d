#include "Classes/Base/Bars.h"

#include "Classes/Base/RootScene.h"

// The bars of the root scene.
namespace Halvorn::Game {
namespace {

// Order of drawing on the bar node. Popups on this node lie below all bars.
enum BarZ : int { TabBar = 0, Currencies = 1, NewsLine = 5, Card = 6 };

// Reads a bar's layout, if that hasn't been done yet. Returns whether the bar has just been created.
template <class Bar>
bool loadBar(engine::Ref<Bar>& bar, const char* layout, engine::Point position) {
  if (bar) return false;
  bar = engine::cast<Bar>(engine::readLayout(layout));
  if (!bar) return false;
  bar->setPosition(position);
  return true;
}

// Takes a bar from the scene. Its timers and actions pause until it is shown again.
template <class Bar>
void removeBar(const engine::Ref<Bar>& bar) {
  if (bar) bar->removeFromParent(engine::Node::CleanUp::No);
}

}  // namespace

void CRootScene::ShowPageBars(int titleText, int tab) {
  constexpr bool kIsCompact = true;
  ShowMainTopLayer();
  ShowMainTopLayerX(kIsCompact, titleText);
  ShowMainBottomLayer(tab);
}

void CRootScene::HideBars() {
  HidMainTopLayer();
  HideMainTopLayerX();
  HidMainBottomLayer();
  HideRoleInfoLayer();
}

// --- The news line ---

void CRootScene::LoadMainTopLayer() {
  if (!loadBar(newsLine_, "layout/MainTop.layout", {0, 774})) return;
  newsLine_->setVisible(false);
  m_AttachedLayerNode->addChild(newsLine_, NewsLine);
}

void CRootScene::ShowMainTopLayer() {
  if (newsLine_) newsLine_->setVisible(true);
}

void CRootScene::HidMainTopLayer() {
  if (newsLine_) newsLine_->setVisible(false);
}

// --- The tabs ---

void CRootScene::LoadMainBottomLayer() { loadBar(bottomBar_, "layout/MainBottomLayer.layout", {}); }

void CRootScene::ShowMainBottomLayer(int tab) {
  if (!bottomBar_) return;
  removeBar(bottomBar_);
  m_AttachedLayerNode->addChild(bottomBar_, TabBar);
  bottomBar_->highlightBtn(tab);
}

void CRootScene::HidMainBottomLayer() { removeBar(bottomBar_); }

void CRootScene::UpDateMainBottomLayer() {
  if (bottomBar_) bottomBar_->UpdateBlinkEfect();
}

// --- The player's card ---

void CRootScene::LoadRoleInfoLayer() { loadBar(playerCard_, "layout/RoleInfoLayer.layout", {0, 620}); }

void CRootScene::ShowRoleInfoLayer(int mode) {
  if (!playerCard_) return;
  removeBar(playerCard_);
  m_AttachedLayerNode->addChild(playerCard_, Card);
  playerCard_->ChangeShowMode(mode);
}

void CRootScene::HideRoleInfoLayer() { removeBar(playerCard_); }

void CRootScene::UpdateRoleInfoLayer() {
  if (playerCard_) playerCard_->updateLayer();
}

// --- The currency bar ---

void CRootScene::LoadMainTopLayerX() {
  const bool isNew = loadBar(m_pMainTopLayerX, "layout/MainTopX.layout", {0, 680});
  if (isNew) m_pMainTopLayerX->UpdateRoleInfo();
}

void CRootScene::ShowMainTopLayerX(bool isCompact, int titleText) {
  if (!m_pMainTopLayerX) return;
  m_pMainTopLayerX->UpdateRoleInfo();
  m_pMainTopLayerX->updateLabelInfo(titleText);
  m_pMainTopLayerX->updateBgAndPosition(isCompact);
  m_pMainTopLayerX->setVisible(true);
  if (!m_pMainTopLayerX->parent()) m_AttachedLayerNode->addChild(m_pMainTopLayerX, Currencies);
}

void CRootScene::HideMainTopLayerX() {
  if (m_pMainTopLayerX) m_pMainTopLayerX->setVisible(false);
}

void CRootScene::UpdateMainTopLayerX() {
  if (m_pMainTopLayerX) m_pMainTopLayerX->UpdateRoleInfo();
}

}  // namespace Halvorn::Game
