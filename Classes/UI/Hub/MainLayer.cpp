#include "Classes/UI/Hub/MainLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Shop.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/LumoGlintExchangeLayer.h"
#include "Classes/UI/Shop/RechargeWaitLayer.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request;

constexpr const char* kExchange = "exchange";

bool isFolded(const HubButton& button) {
  return button.parent == HubButton::Across || button.parent == HubButton::Upwards;
}

}  // namespace

CMainLayer* g_pMainLayer = nullptr;

CMainLayer::CMainLayer() : globalPointer_(g_pMainLayer, this) {
  for (const HubButton& button : hubButtons()) {
    onClick(button.handler, [&button](engine::Node*) { openFromHub(button); });
  }
  onClick("OnMain_HideBtn_Click", &CMainLayer::OnMain_HideBtn_Click);
  Game::g_RootScene->LoadMainBottomLayer();
  Game::g_RootScene->LoadRoleInfoLayer();
  Game::g_RootScene->LoadMainTopLayerX();
  Game::g_RootScene->LoadMainTopLayer();
}

void CMainLayer::onNodeLoaded() {
  using namespace engine::act;
  m_pSmeltAni->run(forever(sequence(fadeTo(0.5f, 150), fadeTo(0.3f, 255), fadeTo(0.4f, 190), fadeTo(0.2f, 255))));
  addPanels();
  for (const HubButton& button : hubButtons()) {
    if (button.parent != HubButton::Layout) addButton(button);
  }
  initializeGuide();
}

// --- Buttons ---

void CMainLayer::addPanels() {
  across_ = engine::Node::create();
  across_->setSize(400, 80);
  across_->setAnchor(1, 0.5f);
  across_->setPosition(395, 140);
  upwards_ = engine::Node::create();
  upwards_->setSize(100, 300);
  upwards_->setAnchor(0.5f, 0);
  upwards_->setPosition(445, 202);
  addChild(across_, 5);
  addChild(upwards_, 5);

  const auto addArrow = [this](const char* name, engine::Point place) {
    const auto arrow = engine::Sprite::create(hubPicture(name));
    if (!arrow) return arrow;
    arrow->setPosition(place);
    addChild(arrow, 5);
    return arrow;
  };
  leftArrow_ = addArrow("lb_mainleftarrow", {392, 140});
  upArrow_ = addArrow("lb_mainuparrow", {440, 184});

  toggle_ = engine::Button::create();
  toggle_->setName("panelToggle");
  toggle_->setPosition(440, 135);
  toggle_->onClick(resolveHandler("OnMain_HideBtn_Click"));
  addChild(toggle_, 6);
}

void CMainLayer::addButton(const HubButton& button) {
  constexpr engine::Color kCaption{247, 247, 204}, kCaptionEdge{23, 25, 14};
  const auto node = engine::Button::create("", hubPicture(button.picture));
  node->setName(button.name);
  node->setPosition(button.place);
  node->onClick(resolveHandler(button.handler));
  engine::Node* const panel = button.parent == HubButton::Across ? across_.get() : upwards_.get();
  (isFolded(button) ? panel : this)->addChild(node);
  if (!button.caption) return;
  const auto caption = engine::Label::create(GameString(button.caption), "Song Bold", 15);
  caption->setColor(kCaption);
  caption->setOutline(kCaptionEdge, 2);
  caption->setPosition(node->size().width / 2, 2);
  node->addChild(caption, 3);
}

void CMainLayer::updateLayer() {
  updateHubButtons(*this);
  for (const HubButton& button : hubButtons()) {
    if (panelsOpen_ && button.parent == HubButton::Covered) setShown(engine::Ref(find(button.name)), false);
  }
  // What a closed panel has to say, the toggle says for it.
  const auto waits = [this](const HubButton& button) {
    const engine::Node* node = isFolded(button) ? find(button.name) : nullptr;
    return node && hasMarker(*node, button.marker);
  };
  setMarker(toggle_, Marker::Glow, !panelsOpen_ && std::ranges::any_of(hubButtons(), waits));
}

void CMainLayer::OnMain_HideBtn_Click() {
  if (isCrossRealmOpen() || !Config::showsAllFeatures()) return;
  playClickSound();
  toggle_->setEnabled(false);
  showPanels(!panelsOpen_);
  updateLayer();
  scheduleOnce("toggle", 0.3f, [this](float) { toggle_->setEnabled(true); });
}

void CMainLayer::showPanels(bool open, Motion motion) {
  using namespace engine::act;
  panelsOpen_ = open;
  toggle_->setBackground(hubPicture(open ? "btn_hidebuttons_s" : "btn_hidebuttons"));
  setShown(leftArrow_, open);
  setShown(upArrow_, open);
  const auto move = [&](engine::Node& panel, engine::Point folded, engine::Point over) {
    panel.stopAllActions();
    if (open) {
      panel.run(sequence(show(), scaleTo(0.1f, over.x, over.y), scaleTo(0.2f, 1, 1)));
    } else if (motion == Motion::Swift) {
      panel.run(sequence(scaleTo(0.1f, folded.x, folded.y), hide()));
    } else {
      panel.setScale(folded.x, folded.y);
      panel.setVisible(false);
    }
  };
  move(*across_, {0, 1}, {1.2f, 1});
  move(*upwards_, {1, 0}, {1, 1.2f});
}

void CMainLayer::OpenLumoGlintExchangeLayer() {
  scheduleOnce(kExchange, 0.8f, [](float) { openPopup<CLumoGlintExchangeLayer>(); });
}

// --- On stage ---

void CMainLayer::onEnter() {
  CGameLayer::onEnter();
  toggle_->setVisible(Config::showsAllFeatures());
  toggle_->setEnabled(true);
  showPanels(false, Motion::None);

  resumeGuideInHub();
  showNotice();
}

void CMainLayer::onExit() {
  unschedule(kExchange);
  closeHubPopups();
  CGameLayer::onExit();
}

void CMainLayer::requestData() {
  if (std::exchange(Data::g_hub.areHubRequestsDue, false)) {
    GameNet::requestRedPackets();
    GameNet::requestWealthGodInfo();
  }
  GameNet::requestStaleGoods(GameNet::Wait::None);
  if (const uint32_t code = std::exchange(Data::g_events.inviteCode, 0)) Request(17, 2, 4).U32(code).Send();
  Request(25, 9).Send();
  Request(24, 1).Send();
}

void CMainLayer::showNotice() {
  if (isGuideShown() || !NoticeParser::inst().enabled) return;
  if (!std::exchange(Data::g_hub.isBoardSeen, true)) openAnnouncements();
}

void CMainLayer::rechargeWaitFinish() {
  if (auto* wait = findOpenScreen<ScRechargeWaitLayer>()) wait->removeFromParent();
}

}  // namespace Halvorn
