#include <algorithm>
#include <utility>
#include <vector>

#include "Classes/Base/BorderLayer.h"
#include "Classes/Base/LayoutFiles.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "engine/Director.h"

namespace Halvorn::Game {
namespace {

constexpr float kParkedX = 4800;  // where the battle goes on while another page is shown
// What a page or bar has begun waits until it is shown again.
constexpr auto kGoesOn = engine::Node::CleanUp::No;

bool isId(int id) { return id >= 1 && id <= Page::kLastId; }

}  // namespace

// --- The pages ---

void CInterfaceLayer::AddInterfaceLayer(const engine::Ref<engine::Node>& page, int id) {
  if (!HALVORN_CHECK(isId(id), "CInterfaceLayer::AddInterfaceLayer InTag>0 && InTag<UILT_Max")) return;
  if (!HALVORN_CHECK(!_InterfaceLayers[id], "CInterfaceLayer::AddInterfaceLayer _LayerTag[InTag] == 0")) return;
  page->setTag(id);
  _InterfaceLayers[id] = page;
}

bool CInterfaceLayer::HasInterfaceLayer(int id) const {
  return HALVORN_CHECK(isId(id), "CInterfaceLayer::HasInterfaceLayer InTag>0 && InTag<UILT_Max") &&
         _InterfaceLayers[id];
}

engine::Node* CInterfaceLayer::InterfaceLayer(int id) const {
  if (!HALVORN_CHECK(isId(id), "CInterfaceLayer::InterfaceLayer InTag>0 && InTag<UILT_Max")) return nullptr;
  return _InterfaceLayers[id].get();
}

void CInterfaceLayer::switchTo(int id) {
  if (id == _EnabledLayer) return;
  if (!HALVORN_CHECK(isId(id), "CInterfaceLayer::switchTo InTag>0&&InTag<UILT_Max")) return;
  const engine::Ref<engine::Node> page = _InterfaceLayers[id];
  if (!HALVORN_CHECK(page, "CInterfaceLayer::switchTo _InterfaceLayers[InTag]")) return;

  Logger::LogNotice("shows page %d, %s", id, pageLayout(id));
  engine::director().touches().ignoreRepeatedTaps();
  const int left = std::exchange(_EnabledLayer, id);
  follow(id);
  if (left == Page::GuildHall) Sound::playMusic(0);
  if (left == Page::Battle) {
    _InterfaceLayers[left]->setX(kParkedX);
  } else if (left != 0) {
    _InterfaceLayers[left]->removeFromParent(kGoesOn);
  }

  dress(id);
  if (id == Page::Battle) page->setX(0);
  if (!page->parent()) addChild(page);
  if (id == _EnabledLayer) callScreens(page, &CGameLayer::updateLayer);  // it may have led on at once
}

void CInterfaceLayer::follow(int id) {
  constexpr int kBeginnings[] = {Page::Hub, Page::Battle, Page::Heroes, Page::Bag, Page::Skills};
  if (std::ranges::find(kBeginnings, id) != std::end(kBeginnings)) way_.clear();
  if (!way_.empty() && Screens::frameOf(way_.back()).isForChoosing) way_.pop_back();
  way_.erase(std::ranges::find(way_, id), way_.end());
  way_.push_back(id);
}

// The page enters below its bars: it may have a word to say about them.
void CInterfaceLayer::dress(int id) const {
  g_RootScene->HideBars();
  const PageFrame frame = Screens::frameOf(id);
  int tab = frame.tab;
  for (auto page = way_.rbegin(); page != way_.rend() && tab == PageFrame::kAsBefore; ++page) {
    tab = Screens::frameOf(*page).tab;
  }
  if (frame.title) return g_RootScene->ShowPageBars(frame.title, std::max(tab, 0));
  if (frame.tab == PageFrame::kAsBefore) return;
  g_RootScene->ShowMainTopLayer();
  g_RootScene->ShowRoleInfoLayer(tab);
  g_RootScene->ShowMainBottomLayer(tab);
}

void CInterfaceLayer::goBack() {
  const int always = way_.empty() ? 0 : Screens::frameOf(way_.back()).back;
  if (!way_.empty()) way_.pop_back();
  Game::OpenInterface(always ? always : way_.empty() ? Page::Hub : way_.back());
}

void CInterfaceLayer::ReleaseLayer(int id) {
  if (!isId(id)) return;
  std::erase(way_, id);
  if (id == _EnabledLayer) {
    _EnabledLayer = 0;
    g_RootScene->HideBars();
  }
  const engine::Ref<engine::Node> page = std::exchange(_InterfaceLayers[id], nullptr);
  if (!page) return;
  page->removeFromParent();
  page->cleanUp();
  if (auto* screen = dynamic_cast<CGameLayer*>(page.get())) screen->ReleaseRelative();
}

void CRootScene::initializeAll() {
  interfaceLayer_ = engine::make<CInterfaceLayer>();
  m_AttachedLayerNode = engine::Node::create();
  popupNode_ = engine::Node::create();
  addChild(interfaceLayer_);
  addChild(m_AttachedLayerNode);
  addChild(popupNode_);
  addChild(engine::make<CBorderLayer>());
}

engine::Node* CRootScene::LoadInterfaceLayer(int id) {
  if (!HALVORN_CHECK(isId(id), "the tag overflow!")) return nullptr;
  if (engine::Node* cached = interfaceLayer_->InterfaceLayer(id)) return cached;
  if (!HALVORN_CHECK(Screens::hasPage(id), "load interface failed")) return nullptr;
  Logger::LogDebug("start to load Interface{%d}", id);
  const engine::Ref<engine::Node> page = engine::readLayout(pageLayout(id));
  if (!HALVORN_CHECK(page, "load interface failed")) return nullptr;
  interfaceLayer_->AddInterfaceLayer(page, id);
  if (id == Page::Battle) page->setX(kParkedX);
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
void CRootScene::ClosePopups() {
  if (!popupNode_) return;
  popupNode_->removeAllChildren();
  for (engine::Node* parent : {static_cast<engine::Node*>(this), m_AttachedLayerNode.get()}) {
    for (const auto children = parent->children(); const auto& child : children) {
      const auto* screen = dynamic_cast<const CGameLayer*>(child.get());
      if (screen && screen->isPopup()) child->removeFromParent();
    }
  }
}
void CRootScene::ReleaseInterface(int id) { interfaceLayer_->ReleaseLayer(id); }

void OpenInterface(int id) {
  if (g_RootScene) g_RootScene->OpenInterface(id);
}

int shownInterface() { return g_RootScene ? g_RootScene->interfaceLayer()->shown() : 0; }

engine::Node* keptPage(int id) { return g_RootScene ? g_RootScene->LoadInterfaceLayer(id) : nullptr; }

void showPage(int id) {
  if (shownInterface() != id) return OpenInterface(id);
  engine::director().touches().ignoreRepeatedTaps();
  const engine::Ref page(keptPage(id));
  callScreens(page, &CGameLayer::requestData);
  callScreens(page, &CGameLayer::updateLayer);
}

void LoadInterface(int id) {
  engine::Node* page = keptPage(id);
  if (page && !page->parent()) g_RootScene->interfaceLayer()->addChild(engine::Ref(page));
}

// --- The bars ---

namespace {

// Reads the layout of a bar the first time.
template <class Bar>
bool load(engine::Ref<Bar>& bar, const char* layout, engine::Point position) {
  if (bar) return false;
  bar = engine::cast<Bar>(engine::readLayout(layout));
  if (!bar) return false;
  bar->setPosition(position);
  return true;
}

}  // namespace

void CRootScene::ShowPageBars(int titleText, int button) {
  ShowMainTopLayer();
  ShowMainTopLayerX(true, titleText);
  ShowMainBottomLayer(button);
}
void CRootScene::HideBars() {
  HidMainTopLayer();
  HideMainTopLayerX();
  HidMainBottomLayer();
  HideRoleInfoLayer();
}

void CRootScene::LoadMainTopLayer() {
  if (!load(topBar_, "layout/MainTop.layout", {0, 774})) return;
  topBar_->setVisible(false);
  m_AttachedLayerNode->addChild(topBar_, 5);
}
void CRootScene::ShowMainTopLayer() {
  if (topBar_) topBar_->setVisible(true);
}
void CRootScene::HidMainTopLayer() {
  if (topBar_) topBar_->setVisible(false);
}

void CRootScene::LoadMainBottomLayer() { load(bottomBar_, "layout/MainBottomLayer.layout", {}); }
void CRootScene::ShowMainBottomLayer(int button) {
  if (!bottomBar_) return;
  bottomBar_->removeFromParent(kGoesOn);
  m_AttachedLayerNode->addChild(bottomBar_, 0);
  bottomBar_->highlightBtn(button);
}
void CRootScene::HidMainBottomLayer() {
  if (bottomBar_) bottomBar_->removeFromParent(kGoesOn);
}
void CRootScene::UpDateMainBottomLayer() {
  if (bottomBar_) bottomBar_->UpdateBlinkEfect();
}

void CRootScene::LoadRoleInfoLayer() { load(playerCard_, "layout/RoleInfoLayer.layout", {0, 620}); }
void CRootScene::ShowRoleInfoLayer(int mode) {
  if (!playerCard_) return;
  playerCard_->removeFromParent(kGoesOn);
  m_AttachedLayerNode->addChild(playerCard_, 6);
  playerCard_->ChangeShowMode(mode);
}
void CRootScene::HideRoleInfoLayer() {
  if (playerCard_) playerCard_->removeFromParent(kGoesOn);
}
void CRootScene::UpdateRoleInfoLayer() {
  if (playerCard_) playerCard_->updateLayer();
}

void CRootScene::LoadMainTopLayerX() {
  if (load(m_pMainTopLayerX, "layout/MainTopX.layout", {0, 680})) m_pMainTopLayerX->UpdateRoleInfo();
}
void CRootScene::ShowMainTopLayerX(bool compact, int titleText) {
  if (!m_pMainTopLayerX) return;
  m_pMainTopLayerX->UpdateRoleInfo();
  m_pMainTopLayerX->updateLabelInfo(titleText);
  m_pMainTopLayerX->updateBgAndPosition(compact);
  m_pMainTopLayerX->setVisible(true);
  if (!m_pMainTopLayerX->parent()) m_AttachedLayerNode->addChild(m_pMainTopLayerX, 1);
}
void CRootScene::HideMainTopLayerX() {
  if (m_pMainTopLayerX) m_pMainTopLayerX->setVisible(false);
}
void CRootScene::UpdateMainTopLayerX() {
  if (m_pMainTopLayerX) m_pMainTopLayerX->UpdateRoleInfo();
}

void CRootScene::callOpenScreens(void (CGameLayer::*call)()) {
  if (const engine::Ref<engine::Node> page(shownInterface() ? GetGameNode(shownInterface()) : nullptr); page) {
    callScreens(page, call);
  }
  for (const auto layers = children(); const auto& layer : layers) {
    if (layer.get() != interfaceLayer_.get()) callScreens(layer, call);
  }
}

void CRootScene::updateScreens() {
  screensAreStale_ = engine::director().touches().isHolding();
  if (screensAreStale_) return;
  callOpenScreens(&CGameLayer::updateLayer);
}

void CRootScene::requestDataOfOpenScreens() { callOpenScreens(&CGameLayer::requestData); }

}  // namespace Halvorn::Game

void Halvorn::goBack() {
  if (Game::g_RootScene) Game::g_RootScene->interfaceLayer()->goBack();
}
