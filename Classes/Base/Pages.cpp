#include <algorithm>
#include <utility>
#include <vector>

#include "Classes/Base/BorderLayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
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

  Logger::LogNotice("shows page %d, %s", id, GameLayoutFile(static_cast<uint32_t>(id)));
  engine::director().touches().groundChanged();
  const int left = std::exchange(_EnabledLayer, id);
  if (left == Page::GuildHall) Sound::playMusic(0);
  if (left == Page::Battle) {
    g_RootScene->HideRoleInfoLayer();
    _InterfaceLayers[left]->setX(kParkedX);
  } else if (left != 0) {
    _InterfaceLayers[left]->removeFromParent(kGoesOn);
  }

  if (id == Page::Battle) {
    page->setX(0);
    if (!page->parent()) {
      addChild(page);
    } else if (auto* battle = dynamic_cast<CGameLayer*>(page.get())) {
      battle->updateLayer();  // no refresh has reached it behind the other page
    }
    g_RootScene->ShowMainTopLayer();
    g_RootScene->ShowRoleInfoLayer(1);
    g_RootScene->ShowMainBottomLayer(1);
  } else {
    addChild(page);
  }
}

void CInterfaceLayer::ReleaseLayer(int id) {
  if (!isId(id)) return;
  if (id == _EnabledLayer) _EnabledLayer = 0;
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
  const engine::Ref<engine::Node> page = engine::readLayout(GameLayoutFile(static_cast<uint32_t>(id)));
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
int CRootScene::shownInterface() const { return interfaceLayer_->shown(); }
void CRootScene::ReleaseInterface(int id) { interfaceLayer_->ReleaseLayer(id); }

void OpenInterface(int id) {
  if (g_RootScene) g_RootScene->OpenInterface(id);
}

void LoadInterface(int id) {
  engine::Node* page = g_RootScene ? g_RootScene->LoadInterfaceLayer(id) : nullptr;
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

namespace {

using Call = void (CGameLayer::*)();

// Those around it first. A call may close what the screen shows, or make it anew.
void callFrom(const engine::Ref<engine::Node>& node, Call call) {
  if (auto* screen = dynamic_cast<CGameLayer*>(node.get())) (screen->*call)();
  for (const auto children = node->children(); const auto& child : children) {
    if (child->parent() == node.get()) callFrom(child, call);
  }
}

}  // namespace

void CRootScene::callOpenScreens(Call call) {
  if (const engine::Ref<engine::Node> page(shownInterface() ? GetGameNode(shownInterface()) : nullptr); page)
    callFrom(page, call);
  for (const auto layers = children(); const auto& layer : layers) {
    if (layer.get() != interfaceLayer_.get()) callFrom(layer, call);
  }
}

void CRootScene::updateScreens() {
  screensAreStale_ = engine::director().touches().isHolding();
  if (screensAreStale_) return;
  callOpenScreens(&CGameLayer::updateLayer);
}

void CRootScene::askServers() { callOpenScreens(&CGameLayer::askServer); }

// --- Better equipment ---

namespace {

bool isBetter(const Data::CEquip& piece) {
  const Data::CHero* lead = Data::g_player.GetHeroFromDisplayList(0);
  return lead && Data::isBetterFor(*lead, piece);
}

}  // namespace

void CRootScene::UpdateBlink(const Data::CEquip& piece) {
  if (!isBetter(piece)) return;
  const size_t type = piece.GetEquipType();
  if (type < betterEquip_.size()) betterEquip_.set(type);
  betterEquip_.set(0);
  UpDateMainBottomLayer();
}

// It may be sold by now.
bool CRootScene::hasBetterEquip(size_t type) const {
  return betterEquip_[type] &&
         std::ranges::any_of(Data::g_player.GetObjects(Data::EType::Equip), [type](const auto& entry) {
           const auto& piece = static_cast<const Data::CEquip&>(*entry.second);
           return (type == 0 || piece.GetEquipType() == type) && !piece.GetOwner() && isBetter(piece);
         });
}

void CRootScene::forgetBetterEquip(size_t type) {
  betterEquip_.reset(type);
  UpDateMainBottomLayer();
}

}  // namespace Halvorn::Game
