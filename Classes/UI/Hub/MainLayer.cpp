#include "Classes/UI/Hub/MainLayer.h"

#include <functional>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

using namespace engine::act;
using Data::g_player;
using GameNet::Request;
using GameNet::Wait;

constexpr engine::Color kCaption{247, 247, 204}, kCaptionEdge{23, 25, 14};
constexpr int kFullHub = 1000;  // what the lead hero is worth when the arena opens

int battleValue() {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead ? lead->GetHeroZhanLi() : 0;
}

// A screen covers the hub, or the results of the time away are still to be shown.
bool isCovered() { return Data::g_DisableMainLayer || Data::g_WaitForShowOffLineFrame; }

enum class On { Hub, Horizontal, Vertical };

// The buttons that the layout does not have. A page that does not exist yet just clicks.
struct HubButton {
  const char* name;
  const char* picture;
  On parent;
  engine::Point place;  // of the middle
  engine::Size size;
  uint32_t caption = 0;
  int level = 0;        // from which it opens,
  uint32_t tooLow = 0;  // and the tip before that
  const char* lockedPicture = nullptr;
  int page = 0;
};

const HubButton kButtons[] = {
    {"mail", "btn_youjian", On::Hub, {28, 314}, {52, 55}, 0, 0, 0, nullptr, 110},
    {"chat", "btn_chat", On::Hub, {28, 250}, {53, 55}, 0, 0, 0, nullptr, 15},
    {"notice", "btn_gonggao", On::Hub, {32, 566}, {57, 53}, 1568, 0, 0, nullptr, 88},
    {"sevenDays", "pic_fengkuangqiri", On::Hub, {32, 500}, {57, 56}, 1592},
    {"worldBoss", "bg_boss1", On::Horizontal, {126, 30}, {53, 53}, 1569, 0, 0, nullptr, 138},
    {"wealth", "lb_mammon", On::Horizontal, {206, 30}, {53, 53}, 1571, 16, 196, "lb_mammon_s"},
    {"demons", "pic_heart_demons", On::Horizontal, {284, 30}, {53, 53}, 1437, 20, 1440, "pic_heart_demons1"},
    {"river", "pic_rush_river", On::Horizontal, {362, 30}, {53, 53}, 1439, 10, 1441, "pic_rush_river1"},
    {"reincarnation",
     "pic_reincarnationSoul",
     On::Vertical,
     {50, 100},
     {53, 53},
     1570,
     40,
     227,
     "pic_reincarnationSoulDark"},
    {"duels", "btn_crossSuit", On::Vertical, {50, 30}, {53, 53}, 1573, 20, 1517},
};

std::string picture(const char* name) { return formatText("texture/picture/%s.png", name); }

}  // namespace

CMainLayer* g_pMainLayer = nullptr;

CMainLayer::CMainLayer() : open_(g_pMainLayer, this) {
  onClick("OnMain_Jingji_Click", &CMainLayer::OnMain_Jingji_Click);
  onClick("OnMain_Mingmen_Click", &CMainLayer::OnMain_Mingmen_Click);
  onClick("OnMain_Shop_Click", &CMainLayer::OnMain_Shop_Click);
  onClick("OnMain_Smelt_Click", &CMainLayer::OnMain_Smelt_Click);
  onClick("OnMain_Union_Click", &CMainLayer::OnMain_Union_Click);
  Game::g_RootScene->LoadMainBottomLayer();
  Game::g_RootScene->LoadRoleInfoLayer();
  Game::g_RootScene->LoadMainTopLayerX();
  Game::g_RootScene->LoadMainTopLayer();
}

void CMainLayer::onNodeLoaded() {
  horizontal_ = engine::Node::create();
  horizontal_->setSize(400, 80);
  horizontal_->setAnchor(1, 0.5f);
  horizontal_->setPosition(395, 140);
  vertical_ = engine::Node::create();
  vertical_->setSize(100, 300);
  vertical_->setAnchor(0.5f, 0);
  vertical_->setPosition(440, 190);
  addChild(horizontal_, 5);
  addChild(vertical_, 5);

  toggle_ = engine::Button::create();
  toggle_->setName("panelToggle");
  toggle_->setPreferredSize({77, 77});
  toggle_->setPosition(440, 135);
  toggle_->onClick([this](engine::Node*) { OnMain_HideBtn_Click(); });
  togglePicture_ = engine::Sprite::create(picture("btn_hidebuttons"));
  if (togglePicture_) {
    togglePicture_->setPosition(38, 38);
    toggle_->addChild(togglePicture_);
  }
  addChild(toggle_, 6);
}

void CMainLayer::Initialize(void*) {
  AddBtnFunc();
  Request(2, 78).Send(Wait::AfterSecond);  // the red packets
  Request(2, 73).Send(Wait::AfterSecond);  // the god of wealth
}

// --- Buttons ---

void CMainLayer::AddBtnFunc() {
  for (const HubButton& row : kButtons) {
    engine::Node* parent =
        row.parent == On::Hub ? this : (row.parent == On::Horizontal ? horizontal_ : vertical_).get();
    const bool locked = g_player.level < row.level;
    const auto button =
        engine::Button::create("", picture(locked && row.lockedPicture ? row.lockedPicture : row.picture));
    button->setName(row.name);
    button->setPreferredSize(row.size);
    button->setPosition(row.place);
    button->onClick([&row](engine::Node*) {
      if (isCovered()) return;
      click();
      if (g_player.level < row.level) return tip(row.tooLow, row.level);
      if (row.page) Game::OpenInterface(row.page);
    });
    parent->addChild(button);
    if (!row.caption) continue;
    const auto caption = engine::Label::create(GameString(row.caption), "Song Bold", 15);
    caption->setColor(kCaption);
    caption->setOutline(kCaptionEdge, 2);
    caption->setPosition(row.size.width / 2, 2);
    button->addChild(caption, 2);
  }
}

void CMainLayer::updateBtnsLayer() {
  for (const HubButton& row : kButtons) {
    if (engine::Node* button = find(row.name)) button->removeFromParent();
  }
  AddBtnFunc();
}

void CMainLayer::OnMain_HideBtn_Click() {
  if (isCovered() || !Config::isVerifty) return;
  click();
  toggle_->setEnabled(false);
  showPanels(!panelsOpen_, 0.1f);
  scheduleOnce("toggle", 0.3f, [this](float) { toggle_->setEnabled(true); });
}

void CMainLayer::showPanels(bool open, float seconds) {
  panelsOpen_ = open;
  if (togglePicture_) togglePicture_->setPicture(picture(open ? "btn_hidebuttons_s" : "btn_hidebuttons"));
  const auto fold = [&](engine::Node& panel, engine::Point folded, engine::Point over) {
    panel.stopAllActions();
    panel.run(open ? sequence(show(), scaleTo(seconds, over.x, over.y), scaleTo(2 * seconds, 1, 1))
                   : sequence(scaleTo(seconds, folded.x, folded.y), hide()));
  };
  fold(*horizontal_, {0, 1}, {1.2f, 1});
  fold(*vertical_, {1, 0}, {1, 1.2f});
}

void CMainLayer::OnMain_Jingji_Click() {
  constexpr uint32_t kTooWeak = 760;
  if (isCovered()) return;
  click();
  if (battleValue() < kFullHub) return tip(kTooWeak, kFullHub);
  Request(10, 1).Send(Wait::AfterSecond);
  if (!Data::g_RankPlayerArray.empty()) Game::OpenInterface(12);
}

void CMainLayer::OnMain_Mingmen_Click() {
  if (isCovered()) return;
  click();
  if (g_player.level < 30) return tip(1126);
  Game::OpenInterface(150);
}

void CMainLayer::OnMain_Shop_Click() {
  if (isCovered()) return;
  click();
  Game::OpenInterface(13);
}

void CMainLayer::OnMain_Smelt_Click() {
  if (isCovered()) return;
  click();
}

void CMainLayer::OnMain_Union_Click() {
  if (isCovered()) return;
  click();
  if (g_player.level < 18) return tip(876);
  Request(21, Data::g_united.id > 0 ? 2 : 1).Send(Wait::AtOnce);
}

// --- On stage ---

void CMainLayer::onEnter() {
  CGameLayer::onEnter();
  Data::g_DisableMainLayer = false;
  Game::CRootScene& root = *Game::g_RootScene;
  root.ShowMainTopLayer();
  root.HideMainTopLayerX();
  root.ShowRoleInfoLayer(0);
  root.ShowMainBottomLayer(0);
  showPanels(false, 0);

  if (std::exchange(g_player.shopsStale, false)) {
    Request(12, 10).Send(Wait::AfterSecond);
    if (g_player.level >= 50) Request(12, 26).Send(Wait::AfterSecond);
    Request(12, 14).Send(Wait::AfterSecond);
  }
  if (const uint32_t code = std::exchange(Data::g_inviteCode, 0)) Request(17, 2, 4).U32(code).Send();
  Request(25, 9).Send();
  Request(24, 1).Send();
}

void CMainLayer::onExit() {
  Game::g_RootScene->HidMainTopLayer();
  CGameLayer::onExit();
}

}  // namespace Halvorn
