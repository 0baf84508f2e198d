#pragma once

#include "Classes/Base/Popups.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Takes a new name for the player, who pays for it.
class CChangePlayerNameLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ChangePlayerNameLayer.layout"};

  CChangePlayerNameLayer();

 private:
  void OnBtn_MakeSure_Click();

  Part<engine::EditBox> m_pInputName{this, "m_pInputName"};
};

}  // namespace Halvorn
