#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The player's home: every feature of the game opens from here. What each button needs and opens stands in HubButtons.
class CMainLayer : public CGameLayer {
 public:
  CMainLayer();
  void onNodeLoaded() override;
  void Initialize(void*) override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;  // which buttons show, how they look, and which of them want attention

  void openChat();
  bool hasNewChat() const { return newChat_; }
  void OpenLumoGlintExchangeLayer();  // the platform side leads here

 private:
  void addPanels();
  void addButton(const HubButton& button);
  void OnMain_HideBtn_Click();
  enum class Motion { None, Swift };
  void showPanels(bool open, Motion motion = Motion::Swift);
  void guideNewcomer();
  void askServer();
  void showNotice();
  void initChatLayer(float);
  void ShowChatTips();

  OpenScreen<CMainLayer> open_;
  Part<engine::Sprite> m_pSmeltAni{this, "m_pSmeltAni"};  // the fire of the forge
  engine::Ref<engine::Node> across_, upwards_;            // the two panels that pop out
  engine::Ref<engine::Button> toggle_;
  engine::Ref<engine::Sprite> leftArrow_, upArrow_;
  bool panelsOpen_ = false;
  // The world's and the guild's chat. They are kept while they are closed, for what is said in the meantime.
  std::array<engine::Ref<engine::Node>, 2> chats_;
  bool newChat_ = false;
};

extern CMainLayer* g_pMainLayer;

}  // namespace Halvorn
