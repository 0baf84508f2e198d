#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// What happens to the finds of battles, which the server does, and whether there is music and sound.
class CBattleSetLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zd/BattleSetLayer.layout"};

  CBattleSetLayer();
  void onNodeLoaded() override;

 private:
  void OnBtn_Save_Click();

  Parts<engine::CheckBox, 8> options_{this, "m_sSet"};
  Part<engine::CheckBox> m_sMusic{this, "m_sMusic"};
  Part<engine::CheckBox> m_sSoundEffect{this, "m_sSoundEffect"};
};

}  // namespace Halvorn
