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

  // Each of these nodes lies above the one before.
  addChild(interfaceLayer_);
  addChild(m_AttachedLayerNode);
  addChild(popupNode_);
  addChild(engine::make<CBorderLayer>());
}

engine::Node* CRootScene::LoadInterfaceLayer(int id) {
  if (!HALVORN_CHECK(Page::isInterfaceId(id), "the tag overflow!")) return nullptr;
  if (engine::Node* cached = interfaceLayer_->InterfaceLayer(id)) return cached;
  if (!HALVORN_CHECK(Screens::hasPage(id), "load interface failed")) return nullptr;

  Logger::LogDebug("start to load Interface{%d}", id);
  const engine::Ref<engine::Node> page = engine::readLayout(pageLayout(id));
  if (!HALVORN_CHECK(page, "load interface failed")) return nullptr;
  interfaceLayer_->AddInterfaceLayer(page, id);
  if (id == Page::Battle) page->setX(CInterfaceLayer::kHiddenBattleX);  // can be in the scene before it is shown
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

  // Other popups lie directly in the scene or among the bars: see PopupPlace::Parent.
  const auto closePopupsIn = [](const engine::Node& parent) {
    const auto children = parent.children();  // a copy, because the loop removes some
    for (const auto& child : children) {
      const auto* screen = dynamic_cast<const CGameLayer*>(child.get());
      if (screen && screen->isPopup()) child->removeFromParent();
    }
  };
  closePopupsIn(*this);
  closePopupsIn(*m_AttachedLayerNode);
}

// --- Refreshes ---

// Calls a method of the shown page, the bars, the popups and all screens in them.
void CRootScene::callOpenScreens(void (CGameLayer::*method)()) {
  const int pageId = shownPageId();
  const engine::Ref<engine::Node> page(pageId != 0 ? GetGameNode(pageId) : nullptr);
  if (page) callScreens(page, method);

  // The parent node of the pages is left out, because it may also contain the hidden battle page.
  const auto nodes = children();  // a copy, because popups may open or close
  for (const auto& node : nodes) {
    if (node.get() != interfaceLayer_.get()) callScreens(node, method);
  }
}

void CRootScene::updateScreens() {
  // If the refresh must wait, the screens stay stale, and the main loop tries again in the next frame.
  const bool mustWait = engine::director().touches().delaysRefresh();
  screensAreStale_ = mustWait;
  if (mustWait) return;
  callOpenScreens(&CGameLayer::updateLayer);
}

void CRootScene::requestDataOfOpenScreens() { callOpenScreens(&CGameLayer::requestData); }

// --- Functions of Pages.h ---

void OpenInterface(int id) {
  if (g_RootScene) g_RootScene->OpenInterface(id);
}

int shownPageId() { return g_RootScene ? g_RootScene->interfaceLayer()->shownId() : 0; }

engine::Node* findOrLoadPage(int id) { return g_RootScene ? g_RootScene->LoadInterfaceLayer(id) : nullptr; }

void LoadInterface(int id) {
  engine::Node* page = findOrLoadPage(id);
  const bool isOutsideScene = page && !page->parent();
  if (isOutsideScene) g_RootScene->interfaceLayer()->addChild(engine::Ref(page));
}

void showInitializedPage(int id) {
  if (shownPageId() != id) return OpenInterface(id);

  // The page is shown already. But its contents change as if another page had opened, so repeated taps are ignored.
  engine::director().touches().ignoreRepeatedTaps();
  const engine::Ref page(findOrLoadPage(id));
  callScreens(page, &CGameLayer::requestData);
  callScreens(page, &CGameLayer::updateLayer);
}

}  // namespace Halvorn::Game

void Halvorn::goBack() {
  if (Game::g_RootScene) Game::g_RootScene->interfaceLayer()->goBack();
}
