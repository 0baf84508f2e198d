#include "Classes/UI/Hub/MainLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Guide.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Shop.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/LumoGlintExchangeLayer.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "Classes/UI/Shop/RechargeWaitLayer.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

using GameNet::Request;

enum InvitationRequest : uint8_t { SendCode = 2 };
enum TradeSkillRequest : uint8_t { SkillList = 1 };
enum EscortRequest : uint8_t { OwnEscorts = 9 };

constexpr const char* kExchangeTimer = "exchange";  // for OpenLumoGlintExchangeLayer

// Drawing order.
enum HubZ : int { PanelZ = 5, ArrowZ = 5, ToggleZ = 6 };

bool isInPanel(const HubButton& button) {
  return button.parent == HubButton::InHorizontalPanel || button.parent == HubButton::InVerticalPanel;
}

// Writes the caption across the lower edge of a button.
void addCaption(engine::Node& button, uint32_t textId) {
  constexpr float kFontSize = 15, kOutlineWidth = 2;
  constexpr engine::Color kColor{247, 247, 204};
  constexpr engine::Color kOutlineColor{23, 25, 14};
  constexpr float kY = 2;
  constexpr int kAboveGlow = 3;  // Marker::Glow
  const auto caption = engine::Label::create(GameString(textId), "Song Bold", kFontSize);
  caption->setColor(kColor);
  caption->setOutline(kOutlineColor, kOutlineWidth);
  caption->setPosition(button.size().width / 2, kY);
  button.addChild(caption, kAboveGlow);
}

}  // namespace

CMainLayer* g_pMainLayer = nullptr;

CMainLayer::CMainLayer() : globalPointer_(g_pMainLayer, this) {
  for (const HubButton& button : hubButtons()) {
    onClick(button.handler, [&button](engine::Node*) { openFromHub(button); });
  }
  onClick("OnMain_HideBtn_Click", &CMainLayer::OnMain_HideBtn_Click);

  // The hub is the first page after a login, so it loads the bars that all pages share.
  Game::g_RootScene->LoadMainBottomLayer();
  Game::g_RootScene->LoadRoleInfoLayer();
  Game::g_RootScene->LoadMainTopLayerX();
  Game::g_RootScene->LoadMainTopLayer();
}

void CMainLayer::onNodeLoaded() {
  using namespace engine::act;

  // Lets the fire of the forge flicker.
  m_pSmeltAni->run(forever(sequence(fadeTo(0.5f, 150), fadeTo(0.3f, 255), fadeTo(0.4f, 190), fadeTo(0.2f, 255))));

  addPanels();
  for (const HubButton& button : hubButtons()) {
    if (button.parent != HubButton::InLayout) addButton(button);
  }
  initializeGuide();
}

void CMainLayer::onEnter() {
  CGameLayer::onEnter();
  panelToggle_->setVisible(Config::showsAllFeatures());
  panelToggle_->setEnabled(true);  // still disabled if the player left the hub while the panels moved
  closePanelsAtOnce();

  resumeGuideInHub();
  openBoardAfterLogin();
}

void CMainLayer::onExit() {
  unschedule(kExchangeTimer);
  closeHubPopups();
  CGameLayer::onExit();
}

void CMainLayer::requestData() {
  const bool areHubRequestsDue = std::exchange(Data::g_hub.areHubRequestsDue, false);
  if (areHubRequestsDue) {
    GameNet::requestRedPackets();
    GameNet::requestWealthGodInfo();
  }

  GameNet::requestStaleGoods(GameNet::Wait::None);

  // The player may have entered another player's invite code when he created his role.
  const uint32_t inviteCode = std::exchange(Data::g_events.inviteCode, 0);
  if (inviteCode != 0) Request(17, SendCode, 4).U32(inviteCode).Send();

  // The player can join an escort from the chat, without opening the guild hall. So the hub already requests the data
  // that this needs.
  Request(25, OwnEscorts).Send();
  Request(24, SkillList).Send();
}

// Opens the announcement board by itself, once after each login. Doesn't open it while the beginner's guide is shown,
// or if the server's notice forbids it.
void CMainLayer::openBoardAfterLogin() {
  if (isGuideShown() || !NoticeParser::inst().enabled) return;
  const bool wasOpened = std::exchange(Data::g_hub.isBoardSeen, true);
  if (!wasOpened) openAnnouncementBoard();
}

// --- Buttons ---

void CMainLayer::addPanels() {
  horizontalPanel_ = engine::Node::create();
  horizontalPanel_->setSize(400, 80);
  horizontalPanel_->setAnchor(1, 0.5f);  // grows to the left
  horizontalPanel_->setPosition(395, 140);

  verticalPanel_ = engine::Node::create();
  verticalPanel_->setSize(100, 300);
  verticalPanel_->setAnchor(0.5f, 0);  // grows upwards
  verticalPanel_->setPosition(445, 202);

  addChild(horizontalPanel_, PanelZ);
  addChild(verticalPanel_, PanelZ);
  leftArrow_ = addArrow("lb_mainleftarrow", {392, 140});
  upArrow_ = addArrow("lb_mainuparrow", {440, 184});

  panelToggle_ = engine::Button::create();
  panelToggle_->setName("panelToggle");
  panelToggle_->setPosition(440, 135);
  panelToggle_->onClick(resolveHandler("OnMain_HideBtn_Click"));
  addChild(panelToggle_, ToggleZ);
}

// Returns null if the picture is missing.
engine::Ref<engine::Sprite> CMainLayer::addArrow(const char* picture, engine::Point position) {
  const auto arrow = engine::Sprite::create(hubPicture(picture));
  if (!arrow) return nullptr;
  arrow->setPosition(position);
  addChild(arrow, ArrowZ);
  return arrow;
}

void CMainLayer::addButton(const HubButton& button) {
  const auto node = engine::Button::create("", hubPicture(button.picture));
  node->setName(button.name);
  node->setPosition(button.position);
  node->onClick(resolveHandler(button.handler));

  if (button.parent == HubButton::InHorizontalPanel) {
    horizontalPanel_->addChild(node);
  } else if (button.parent == HubButton::InVerticalPanel) {
    verticalPanel_->addChild(node);
  } else {
    addChild(node);
  }

  if (button.caption != 0) addCaption(*node, button.caption);
}

void CMainLayer::updateLayer() {
  updateHubButtons(*this);
  for (const HubButton& button : hubButtons()) {
    const bool isCovered = arePanelsOpen_ && button.parent == HubButton::UnderPanel;
    if (isCovered) setShown(engine::Ref(find(button.name)), false);
  }

  // While the panels are closed, the toggle has a marker if any button in them has one.
  const auto isMarkedInPanel = [this](const HubButton& button) {
    const engine::Node* node = isInPanel(button) ? find(button.name) : nullptr;
    return node && hasMarker(*node, button.marker);
  };
  const bool needsMarker = !arePanelsOpen_ && std::ranges::any_of(hubButtons(), isMarkedInPanel);
  setMarker(panelToggle_, Marker::Glow, needsMarker);
}

// --- Panels ---

void CMainLayer::OnMain_HideBtn_Click() {
  constexpr float kSecondsOfMovement = 0.3f;
  if (isSeasonPopupOpen() || !Config::showsAllFeatures()) return;
  playClickSound();

  panelToggle_->setEnabled(false);
  if (arePanelsOpen_) {
    closePanels();
  } else {
    openPanels();
  }
  updateLayer();
  scheduleOnce("toggle", kSecondsOfMovement, [this](float) { panelToggle_->setEnabled(true); });
}

// Sets whether the panels are open, and updates the toggle and the arrows. Stops the panels if they are still moving,
// so that the caller can move them.
void CMainLayer::setPanelsOpen(bool areOpen) {
  arePanelsOpen_ = areOpen;
  panelToggle_->setBackground(hubPicture(areOpen ? "btn_hidebuttons_s" : "btn_hidebuttons"));
  setShown(leftArrow_, areOpen);
  setShown(upArrow_, areOpen);
  horizontalPanel_->stopAllActions();
  verticalPanel_->stopAllActions();
}

// Lets the panels grow out of the corner, for a moment beyond their usual size.
void CMainLayer::openPanels() {
  using namespace engine::act;
  setPanelsOpen(true);
  horizontalPanel_->run(sequence(show(), scaleTo(0.1f, 1.2f, 1), scaleTo(0.2f, 1, 1)));
  verticalPanel_->run(sequence(show(), scaleTo(0.1f, 1, 1.2f), scaleTo(0.2f, 1, 1)));
}

void CMainLayer::closePanels() {
  using namespace engine::act;
  setPanelsOpen(false);
  horizontalPanel_->run(sequence(scaleTo(0.1f, 0, 1), hide()));
  verticalPanel_->run(sequence(scaleTo(0.1f, 1, 0), hide()));
}

void CMainLayer::closePanelsAtOnce() {
  setPanelsOpen(false);
  horizontalPanel_->setScale(0, 1);
  horizontalPanel_->setVisible(false);
  verticalPanel_->setScale(1, 0);
  verticalPanel_->setVisible(false);
}

// --- Recharges and the platform side ---

void CMainLayer::OpenLumoGlintExchangeLayer() {
  constexpr float kDelay = 0.8f;
  scheduleOnce(kExchangeTimer, kDelay, [](float) { openPopup<CLumoGlintExchangeLayer>(); });
}

void CMainLayer::rechargeWaitFinish() {
  if (auto* popup = findOpenScreen<ScRechargeWaitLayer>()) popup->removeFromParent();
}

}  // namespace Halvorn
