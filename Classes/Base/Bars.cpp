#include "Classes/Base/Bars.h"

#include "Classes/Base/RootScene.h"

// The functions of CRootScene that load, show and hide the bars.
namespace Halvorn::Game {
namespace {

// Drawing order of the bars. Popups on the same node have a lower z.
enum BarZ : int { BottomBarZ = 0, CurrencyBarZ = 1, NewsLineZ = 5, PlayerCardZ = 6 };

// Creates a bar from its layout, unless it exists already. Returns whether it has been created.
template <class Bar>
bool loadBar(engine::Ref<Bar>& bar, const char* layout, engine::Point position) {
  if (bar) return false;
  bar = engine::cast<Bar>(engine::readLayout(layout));
  if (!bar) return false;
  bar->setPosition(position);
  return true;
}

// Removes a bar from the scene. Its timers and actions pause until it is shown again.
template <class Bar>
void removeBar(const engine::Ref<Bar>& bar) {
  if (bar) bar->removeFromParent(engine::Node::CleanUp::No);
}

// Adds a bar to the scene. If it is there already, removes it first, so that its onEnter is called again. In onEnter,
// the bar updates itself.
template <class Bar>
void addBar(const engine::Ref<Bar>& bar, engine::Node& barNode, BarZ z) {
  removeBar(bar);
  barNode.addChild(bar, z);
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
  const bool isNew = loadBar(newsLine_, "layout/MainTop.layout", {0, 774});
  if (!isNew) return;
  newsLine_->setVisible(false);
  m_AttachedLayerNode->addChild(newsLine_, NewsLineZ);
}

void CRootScene::ShowMainTopLayer() {
  if (newsLine_) newsLine_->setVisible(true);
}

void CRootScene::HidMainTopLayer() {
  if (newsLine_) newsLine_->setVisible(false);
}

// --- The bottom bar ---

void CRootScene::LoadMainBottomLayer() { loadBar(bottomBar_, "layout/MainBottomLayer.layout", {}); }

void CRootScene::ShowMainBottomLayer(int tab) {
  if (!bottomBar_) return;
  addBar(bottomBar_, *m_AttachedLayerNode, BottomBarZ);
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
  addBar(playerCard_, *m_AttachedLayerNode, PlayerCardZ);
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
  if (!m_pMainTopLayerX->parent()) m_AttachedLayerNode->addChild(m_pMainTopLayerX, CurrencyBarZ);
}

void CRootScene::HideMainTopLayerX() {
  if (m_pMainTopLayerX) m_pMainTopLayerX->setVisible(false);
}

void CRootScene::UpdateMainTopLayerX() {
  if (m_pMainTopLayerX) m_pMainTopLayerX->UpdateRoleInfo();
}

}  // namespace Halvorn::Game
