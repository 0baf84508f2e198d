#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The player's home: every feature of the game opens from here.
class CMainLayer : public CGameLayer {
 public:
  CMainLayer();
  void onNodeLoaded() override;
  void Initialize(void*) override;
  void onEnter() override;
  void onExit() override;

  void updateBtnsLayer();  // after the player's level has changed

 private:
  void AddBtnFunc();
  void OnMain_HideBtn_Click();
  void showPanels(bool open, float seconds);

  void OnMain_Jingji_Click();
  void OnMain_Mingmen_Click();
  void OnMain_Shop_Click();
  void OnMain_Smelt_Click();
  void OnMain_Union_Click();

  OpenScreen<CMainLayer> open_;
  engine::Ref<engine::Node> horizontal_, vertical_;  // the two pop-out panels
  engine::Ref<engine::Button> toggle_;
  engine::Ref<engine::Sprite> togglePicture_;
  std::vector<engine::Ref<engine::Sprite>> arrows_;
  bool panelsOpen_ = false;
};

extern CMainLayer* g_pMainLayer;

}  // namespace Halvorn
