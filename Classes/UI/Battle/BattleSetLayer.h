#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// Popup with the settings for rewards, music and sound effects. For example, the player can let the server sell
// equipment of a low quality at once.
class CBattleSetLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zd/BattleSetLayer.layout"};

  CBattleSetLayer();
  void onNodeLoaded() override;

 private:
  void OnBtn_Save_Click();

  // The settings for rewards. The check box with the index n shows bit n of PlayerNumbers::lootSettings.
  Parts<engine::CheckBox, 8> lootSettings_{this, "m_sSet"};
  Part<engine::CheckBox> m_sMusic{this, "m_sMusic"};
  Part<engine::CheckBox> m_sSoundEffect{this, "m_sSoundEffect"};
};

}  // namespace Halvorn
