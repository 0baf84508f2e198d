#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The settings page. The player switches the music and the sound effects on or off here. Further buttons open the
// notice of the game server, the popup for gift codes, and a web page for feedback.
class CSettingLayer : public CGameLayer {
 public:
  CSettingLayer();
  void onEnter() override;

 private:
  void OnBtn_Music_Click();
  void OnBtn_Effect_Click();
  void showSwitches();

  void OnBtn_View_Click();     // the notice
  void OnBtn_Duihuan_Click();  // gift codes
  void OnBtn_Feedback_Click();

  // Pictures that say "on" or "off".
  Part<engine::Sprite> m_pMusic{this, "m_pMusic"};
  Part<engine::Sprite> m_pEffect{this, "m_pEffect"};
};

}  // namespace Halvorn
