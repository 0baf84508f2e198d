#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "engine/Button.h"
#include "engine/Sprite.h"
#include "sdk/ThirdParty.h"

namespace Halvorn {

// The hub: the player's home page, from which he opens all features of the game. The table in HubButtons.cpp says what
// each button opens.
//
// The layout contains the buildings. The other buttons are created here. Some of them are in two panels, which pop out
// of the bottom right corner when the player taps the panel toggle.
class CMainLayer : public CGameLayer {
 public:
  CMainLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

  // Opens the popup in which the player exchanges glint for ingots, after a short delay. Glint is the currency of the
  // platform that sells the game. Only the platform opens this popup: the hub has no button for it.
  void OpenLumoGlintExchangeLayer();

  // --- Functions that nobody calls yet

  // Closes the popup that is shown while a recharge is being prepared.
  void rechargeWaitFinish();
  // Asks the platform to open its own screen with the play list.
  void showPlayListView() { ThirdParty::showPlayListView(); }

 private:
  void addPanels();
  engine::Ref<engine::Sprite> addArrow(const char* picture, engine::Point position);
  void addButton(const HubButton& button);

  void OnMain_HideBtn_Click();  // the panel toggle
  void setPanelsOpen(bool areOpen);
  void openPanels();
  void closePanels();
  void closePanelsAtOnce();

  void openBoardAfterLogin();

  GlobalScreenPointer<CMainLayer> globalPointer_;
  Part<engine::Sprite> m_pSmeltAni{this, "m_pSmeltAni"};  // fire of the forge

  engine::Ref<engine::Node> horizontalPanel_;
  engine::Ref<engine::Node> verticalPanel_;
  engine::Ref<engine::Button> panelToggle_;
  engine::Ref<engine::Sprite> leftArrow_;  // the arrows are shown while the panels are open
  engine::Ref<engine::Sprite> upArrow_;
  bool arePanelsOpen_ = false;
};

extern CMainLayer* g_pMainLayer;

}  // namespace Halvorn
