#include <algorithm>
#include <utility>
#include <vector>

#include "Classes/Base/BorderLayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr int kLastId = 156;
constexpr float kParkedX = 4800;  // where the battle goes on while another page is shown

// Layout files by interface id, without folder and ending. Ids that are not listed have none.
constexpr std::pair<int, const char*> kLayouts[] = {{1, "dl/LoginLayer"},
                                                    {2, "dl/LoginAginLayer"},
                                                    {3, "dl/LoginSelectServerLayer"},
                                                    {5, "dl/CreateLayer"},
                                                    {6, "dl/CreateInfoLayer"},
                                                    {7, "dl/CreateNameLayer"},
                                                    {8, "MainLayer"},
                                                    {9, "wj/HeroLayer"},
                                                    {10, "story/StoryMainLayer"},
                                                    {11, "hd/HuodongLayer"},
                                                    {12, "ywd/YwdLayer"},
                                                    {13, "sc/ScShoppingMallLayer"},
                                                    {15, "LiaotianLayer"},
                                                    {19, "GnShezhiLayer"},
                                                    {20, "zd/BattleLayer"},
                                                    {21, "zb/EquipListLayer"},
                                                    {22, "zb/EquipInfoLayer"},
                                                    {23, "wj/HeroListLayer"},
                                                    {24, "dj/PackageLayer"},
                                                    {25, "zb/EquipQhLayer"},
                                                    {26, "zb/EquipJinjieLayer"},
                                                    {27, "skill/SkillListLayer"},
                                                    {28, "skill/SkillInfoLayer"},
                                                    {29, "zb/EquipXilianLayer"},
                                                    {30, "zb/EquipXiangqianLayer"},
                                                    {31, "skill/SkillChangeListLayer"},
                                                    {32, "wj/HeroBackground"},
                                                    {33, "wj/HeroPYBaseLayer"},
                                                    {34, "wj/HeroGenhuanLayer"},
                                                    {35, "skill/SkillShengjiLayer"},
                                                    {36, "bs/BaoshiXinxiLayer"},
                                                    {37, "bs/BaoshiXuanzeLayer"},
                                                    {38, "bs/BaoshiHechengLayer"},
                                                    {39, "skill/SkillTansuoLayer"},
                                                    {40, "skill/SkillDuiHuanLayer"},
                                                    {41, "wj/HeroChuangongLayer"},
                                                    {42, "wj/HeroJinjieLayer"},
                                                    {43, "wj/HeroJinjieDiLayer"},
                                                    {44, "skill/SkillDuiHuanItemLayer"},
                                                    {45, "skill/SkillJiangliLayer"},
                                                    {46, "zd/BattleEnd"},
                                                    {48, "story/StoryTalkLayer"},
                                                    {49, "bs/BaoshiShaixuanLayer"},
                                                    {50, "bs/BaoshiXuanzeItemLayer"},
                                                    {51, "skill/ShaixuanLayer"},
                                                    {52, "zb/EquipItemLayer"},
                                                    {53, "wj/HeroGenguItemLayer"},
                                                    {54, "wj/HeroGenhuanItem"},
                                                    {55, "wj/HeroXinxiLayer"},
                                                    {56, "wj/HeroListItem"},
                                                    {57, "wj/HeroGenguLayer"},
                                                    {58, "wj/HeroJinhuaLayer"},
                                                    {59, "wj/HeroYuanshenLayer"},
                                                    {60, "wj/HeroTupoLayer"},
                                                    {61, "dl/LoginServerItemLayer"},
                                                    {62, "MainBottomLayer"},
                                                    {63, "MainTop"},
                                                    {64, "MainTopX"},
                                                    {65, "dj/PackageSaleItem"},
                                                    {66, "dj/EquipListItem"},
                                                    {67, "dj/ToolnfoLayer"},
                                                    {68, "RoleInfoLayer"},
                                                    {69, "PlayerInfoLayer"},
                                                    {70, "skill/SkillDuiHuanItemLayer"},
                                                    {71, "skill/SkillItemLayer"},
                                                    {72, "skill/SkillChangeItemLayer"},
                                                    {73, "story/StoryItemInfoLayer"},
                                                    {74, "story/StoryItem"},
                                                    {75, "TipsLayer"},
                                                    {76, "dj/GoodsDrop"},
                                                    {78, "ywd/YwdItemLayer"},
                                                    {79, "GrayBackground"},
                                                    {80, "GMLayer"},
                                                    {81, "sc/PointMainLayer"},
                                                    {82, "sc/GoldPointLayer"},
                                                    {83, "sc/SilverPointLayer"},
                                                    {84, "sc/GetPointHeroLayer"},
                                                    {85, "SaoDangLayer"},
                                                    {86, "sc/ShopDuiHuanItemLayer"},
                                                    {87, "PlayerShengjiLayer"},
                                                    {88, "GonggaoLayer"},
                                                    {89, "OpenFunctionLayer"},
                                                    {90, "hd/LDLHSaoDangLayer"},
                                                    {91, "ConvenientUILayer"},
                                                    {92, "jl/MainRewardItemLayer"},
                                                    {93, "sc/VipGongnengLayer"},
                                                    {94, "sc/VipPrivilegeInfo"},
                                                    {95, "LimitTipsLayer"},
                                                    {96, "ywd/ChallengeRewardLayer"},
                                                    {97, "dl/IosLoginLayer"},
                                                    {98, "GmAnnouncement"},
                                                    {99, "GameHelpLayer"},
                                                    {100, "ChatTextInput"},
                                                    {101, "jl/JiangliBackLayer"},
                                                    {102, "jl/JiangliDenglulianxuItemLayer"},
                                                    {103, "jl/JiangliShouchongLayer"},
                                                    {104, "wj/HeroPreTupoLayer"},
                                                    {105, "HelpLayer"},
                                                    {106, "Active/Active"},
                                                    {107, "Active/ActiveItem"},
                                                    {108, "jl/VitalityDegreeLayer"},
                                                    {109, "jl/VitalityGift"},
                                                    {110, "GnYoujianBackLayer"},
                                                    {111, "GnYoujianItemLayer"},
                                                    {112, "GnMailInfoLayer"},
                                                    {113, "Active/ActiveTitle"},
                                                    {114, "jl/GiftCodeLayer"},
                                                    {115, "dj/ItemBatchLayer"},
                                                    {116, "StartInterfaceLayer"},
                                                    {117, "UpdateLayer"},
                                                    {118, "zd/BattleBegin"},
                                                    {119, "Active/HongbaoItem"},
                                                    {120, "Active/HongbaoInfo"},
                                                    {121, "Active/HongbaoRankItem"},
                                                    {122, "Active/HongbaoResult"},
                                                    {123, "StoryIntroLayer"},
                                                    {124, "hd/BossRankLayer"},
                                                    {125, "Active/HaoyouListLayer"},
                                                    {126, "Active/HaoyouListItem"},
                                                    {127, "hd/HDExchangeLayer"},
                                                    {128, "hd/BossDuiHuanItemLayer"},
                                                    {129, "hd/HDExchangeQuantityLayer"},
                                                    {130, "wj/MercenaryLayer"},
                                                    {131, "zb/EquipSmeltLayer"},
                                                    {132, "zb/EquipGodFeedLayer"},
                                                    {133, "dj/ItemListItem"},
                                                    {134, "zb/EquipGodTransformLayer"},
                                                    {135, "zd/BattleOffLineResultLayer"},
                                                    {136, "wj/HeroChallengeLayer"},
                                                    {137, "hd/BossIntroLayer"},
                                                    {138, "hd/BossDetailLayer"},
                                                    {139, "gh/GHMainLayer"},
                                                    {140, "gh/CGHSearchLayer"},
                                                    {141, "gh/GHListLayer"},
                                                    {142, "gh/GHItemLayer"},
                                                    {143, "gh/GHMemberListLayer"},
                                                    {144, "gh/GHMemberItemLayer"},
                                                    {145, "gh/GHRankListLayer"},
                                                    {146, "gh/GHMemberSetLayer"},
                                                    {147, "gh/GHManageLayer"},
                                                    {148, "skill/SkillMercenaryListLayer"},
                                                    {149, "skill/SkillMercenaryItemLayer"},
                                                    {150, "hd/NobleBattleLayer"},
                                                    {151, "zb/EquipHorseLayer"},
                                                    {152, "zb/EquipBestQhLayer"},
                                                    {153, "wj/MercenaryOptLayer"},
                                                    {154, "wj/MercenaryOptSetting"},
                                                    {155, "wj/MercenaryOptResult"},
                                                    {156, "gh/GHBusinessMainLayer"}};

bool isId(int id) { return id >= 1 && id <= kLastId; }

// The paths, put together once: callers keep the pointers.
const std::vector<std::string>& layoutPaths() {
  static const std::vector<std::string> paths = [] {
    std::vector<std::string> result(kLastId + 1, "None.layout");
    for (const auto& [id, name] : kLayouts)
      result[static_cast<size_t>(id)] = std::string("layout/") + name + ".layout";
    return result;
  }();
  return paths;
}

}  // namespace

const char* GameLayoutFile(uint32_t id) {
  if (!isId(static_cast<int>(id))) {
    Logger::LogError("Game file(%u) overflow!", id);
    return "None.layout";
  }
  return layoutPaths()[id].c_str();
}

}  // namespace Halvorn

namespace Halvorn::Game {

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

  const int left = std::exchange(_EnabledLayer, id);
  if (left == Page::GuildHall) Sound::playMusic(0);
  if (left == Page::Battle) {
    g_RootScene->HideRoleInfoLayer();
    _InterfaceLayers[left]->setX(kParkedX);
  } else if (left != 0) {
    _InterfaceLayers[left]->removeFromParent();
  }

  if (id == Page::Battle) {
    if (!page->parent()) addChild(page);
    page->setX(0);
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
  if (!Screens::hasPage(id)) return nullptr;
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

// Reads the layout of a bar the first time; none as long as there is no such screen.
template <class Bar>
bool load(engine::Ref<Bar>& bar, int layoutId, engine::Point position) {
  if (bar || !Screens::hasPage(layoutId)) return false;
  bar = engine::cast<Bar>(engine::readLayout(GameLayoutFile(static_cast<uint32_t>(layoutId))));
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
  if (!load(topBar_, 63, {0, 774})) return;
  topBar_->setVisible(false);
  m_AttachedLayerNode->addChild(topBar_, 5);
}
void CRootScene::ShowMainTopLayer() {
  if (topBar_) topBar_->setVisible(true);
}
void CRootScene::HidMainTopLayer() {
  if (topBar_) topBar_->setVisible(false);
}

void CRootScene::LoadMainBottomLayer() { load(bottomBar_, 62, {}); }
void CRootScene::ShowMainBottomLayer(int button) {
  if (!bottomBar_) return;
  bottomBar_->removeFromParent();
  m_AttachedLayerNode->addChild(bottomBar_, 0);
  bottomBar_->highlightBtn(button);
}
void CRootScene::HidMainBottomLayer() {
  if (bottomBar_) bottomBar_->removeFromParent();
}
void CRootScene::UpDateMainBottomLayer() {
  if (bottomBar_) bottomBar_->UpdateBlinkEfect();
}

void CRootScene::LoadRoleInfoLayer() { load(playerCard_, 68, {0, 620}); }
void CRootScene::ShowRoleInfoLayer(int mode) {
  if (!playerCard_) return;
  playerCard_->removeFromParent();
  m_AttachedLayerNode->addChild(playerCard_, 6);
  playerCard_->ChangeShowMode(mode);
}
void CRootScene::HideRoleInfoLayer() {
  if (playerCard_) playerCard_->removeFromParent();
}
void CRootScene::UpdateRoleInfoLayer() {
  if (playerCard_) playerCard_->updateLayer();
}

void CRootScene::LoadMainTopLayerX() {
  if (load(m_pMainTopLayerX, 64, {0, 680})) m_pMainTopLayerX->UpdateRoleInfo();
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

// Those around it first. An update may close what it shows, or make it anew.
void updateFrom(const engine::Ref<engine::Node>& node) {
  if (auto* screen = dynamic_cast<CGameLayer*>(node.get())) screen->updateLayer();
  for (const auto children = node->children(); const auto& child : children) {
    if (child->parent() == node.get()) updateFrom(child);
  }
}

}  // namespace

void CRootScene::updateScreens() {
  screensAreStale_ = engine::director().touches().isDown();
  if (screensAreStale_) return;
  if (const engine::Ref<engine::Node> page(shownInterface() ? GetGameNode(shownInterface()) : nullptr); page)
    updateFrom(page);
  for (const auto layers = children(); const auto& layer : layers) {
    if (layer.get() != interfaceLayer_.get()) updateFrom(layer);
  }
}

// --- Better equipment ---

namespace {

bool isBetter(const Data::CEquip& piece) {
  constexpr uint16_t kAnyRace = 4;
  const Data::CHero* lead = Data::g_player.GetHeroFromDisplayList(0);
  if (!lead || (piece.GetRaceLimit() != kAnyRace && piece.GetRaceLimit() != lead->GetRace())) return false;
  const Data::CEquip* worn = lead->GetEquip(piece.GetEquipType());
  return !worn || piece.GetScore() > worn->GetScore();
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
