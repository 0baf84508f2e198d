#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "engine/Button.h"
#include "engine/Sprite.h"
#include "sdk/ThirdParty.h"

namespace Halvorn {

// The player's home: every feature of the game opens from here. What each button needs and opens stands in HubButtons.
class CMainLayer : public CGameLayer {
 public:
  CMainLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;  // which buttons show, how they look, and which of them want attention
  void requestData() override;

  void OpenLumoGlintExchangeLayer();  // the platform side leads here

  // --- Nobody calls these yet
  void rechargeWaitFinish();
  void showPlayListView() { ThirdParty::showPlayListView(); }

 private:
  void addPanels();
  void addButton(const HubButton& button);
  void OnMain_HideBtn_Click();
  enum class Motion { None, Swift };
  void showPanels(bool open, Motion motion = Motion::Swift);
  void showNotice();

  GlobalScreenPointer<CMainLayer> globalPointer_;
  Part<engine::Sprite> m_pSmeltAni{this, "m_pSmeltAni"};  // the fire of the forge
  engine::Ref<engine::Node> across_, upwards_;            // the two panels that pop out
  engine::Ref<engine::Button> toggle_;
  engine::Ref<engine::Sprite> leftArrow_, upArrow_;
  bool panelsOpen_ = false;
};

extern CMainLayer* g_pMainLayer;

}  // namespace Halvorn
