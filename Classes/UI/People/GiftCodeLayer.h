#pragma once

#include "Classes/Base/Popups.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Popup in which the player enters a gift code to get a gift.
class CGiftCodeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/jl/GiftCodeLayer.layout"};

  CGiftCodeLayer();

 private:
  void OnBtn_Duihuan_Click();

  Part<engine::EditBox> m_pInputCode{this, "m_pInputCode"};
};

}  // namespace Halvorn
