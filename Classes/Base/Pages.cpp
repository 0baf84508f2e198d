#include "Classes/Base/Pages.h"

#include "Classes/Base/BorderLayer.h"
#include "Classes/Base/LayoutFiles.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "engine/Director.h"

namespace Halvorn::Game {

// --- Pages and popups of the root scene ---

void CRootScene::initializeAll() {
  interfaceLayer_ = engine::make<CInterfaceLayer>();
  m_AttachedLayerNode = engine::Node::create();
  popupNode_ = engine::Node::create();

  // From bottom to top.
  addChild(interfaceLayer_);
  addChild(m_AttachedLayerNode);
  addChild(popupNode_);
  addChild(engine::make<CBorderLayer>());
}

engine::Node* CRootScene::LoadInterfaceLayer(int id) {
  const bool isInterfaceId = id >= 1 && id <= Page::kLastId;
  if (!HALVORN_CHECK(isInterfaceId, "the tag overflow!")) return nullptr;
  if (engine::Node* cached = interfaceLayer_->InterfaceLayer(id)) return cached;
  if (!HALVORN_CHECK(Screens::hasPage(id), "load interface failed")) return nullptr;

  Logger::LogDebug("start to load Interface{%d}", id);
  const engine::Ref<engine::Node> page = engine::readLayout(pageLayout(id));
  if (!HALVORN_CHECK(page, "load interface failed")) return nullptr;
  interfaceLayer_->AddInterfaceLayer(page, id);
  if (id == Page::Battle) page->setX(CInterfaceLayer::kHiddenBattleX);
  Logger::LogInfo("load Interface{%d} successful", id);
  return page.get();
}

void CRootScene::OpenInterface(int id) { OpenGameNode(id); }

engine::Node* CRootScene::OpenGameNode(int id) {
  engine::Node* page = LoadInterfaceLayer(id);
  if (page) interfaceLayer_->switchTo(id);
  return page;
}

engine::Node* CRootScene::GetGameNode(int id) const { return interfaceLayer_->InterfaceLayer(id); }

void CRootScene::ReleaseInterface(int id) { interfaceLayer_->ReleaseLayer(id); }

void CRootScene::ClosePopups() {
  if (!popupNode_) return;
  popupNode_->removeAllChildren();

  // Some popups lie beside the popup node: see PopupPlace::Parent.
  for (engine::Node* parent : {static_cast<engine::Node*>(this), m_AttachedLayerNode.get()}) {
    for (const auto children = parent->children(); const auto& child : children) {
      const auto* screen = dynamic_cast<const CGameLayer*>(child.get());
      if (screen && screen->isPopup()) child->removeFromParent();
    }
  }
}

// --- Refreshes ---

// Calls a method of all screens in the shown page, the bars and the popups.
void CRootScene::callOpenScreens(void (CGameLayer::*method)()) {
  const int pageId = shownInterface();
  const engine::Ref<engine::Node> page(pageId != 0 ? GetGameNode(pageId) : nullptr);
  if (page) callScreens(page, method);

  for (const auto layers = children(); const auto& layer : layers) {
    const bool hasPages = layer.get() == interfaceLayer_.get();
    if (!hasPages) callScreens(layer, method);
  }
}

void CRootScene::updateScreens() {
  screensAreStale_ = engine::director().touches().isHolding();
  if (screensAreStale_) return;
  callOpenScreens(&CGameLayer::updateLayer);
}

void CRootScene::requestDataOfOpenScreens() { callOpenScreens(&CGameLayer::requestData); }

// --- Pages for everybody ---

void OpenInterface(int id) {
  if (g_RootScene) g_RootScene->OpenInterface(id);
}

int shownInterface() { return g_RootScene ? g_RootScene->interfaceLayer()->shownId() : 0; }

engine::Node* loadPage(int id) { return g_RootScene ? g_RootScene->LoadInterfaceLayer(id) : nullptr; }

void LoadInterface(int id) {
  engine::Node* page = loadPage(id);
  if (page && !page->parent()) g_RootScene->interfaceLayer()->addChild(engine::Ref(page));
}

void showPage(int id) {
  if (shownInterface() != id) return OpenInterface(id);

  engine::director().touches().ignoreRepeatedTaps();
  const engine::Ref page(loadPage(id));
  callScreens(page, &CGameLayer::requestData);
  callScreens(page, &CGameLayer::updateLayer);
}

}  // namespace Halvorn::Game

void Halvorn::goBack() {
  if (Game::g_RootScene) Game::g_RootScene->interfaceLayer()->goBack();
}
