#pragma once

#include <array>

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

  using Option = Part<engine::CheckBox>;
  std::array<Option, 8> options_{Option{this, "m_sSet0"}, Option{this, "m_sSet1"}, Option{this, "m_sSet2"},
                                 Option{this, "m_sSet3"}, Option{this, "m_sSet4"}, Option{this, "m_sSet5"},
                                 Option{this, "m_sSet6"}, Option{this, "m_sSet7"}};
  Option m_sMusic{this, "m_sMusic"};
  Option m_sSoundEffect{this, "m_sSoundEffect"};
};

}  // namespace Halvorn
