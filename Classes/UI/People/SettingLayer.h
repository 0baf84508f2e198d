#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Music and sounds, and the ways to the notice, to a gift code and to those who make the game.
class CSettingLayer : public CGameLayer {
 public:
  CSettingLayer();
  void onEnter() override;

 private:
  void OnBtn_Music_Click();
  void OnBtn_Effect_Click();
  void showSwitches();

  Part<engine::Sprite> m_pMusic{this, "m_pMusic"}, m_pEffect{this, "m_pEffect"};
};

}  // namespace Halvorn
