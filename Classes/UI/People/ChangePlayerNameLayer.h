#pragma once

#include "Classes/Base/Popups.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Popup in which the player enters a new name and pays for it.
class CChangePlayerNameLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ChangePlayerNameLayer.layout"};

  CChangePlayerNameLayer();

 private:
  void OnBtn_MakeSure_Click();

  Part<engine::EditBox> m_pInputName{this, "m_pInputName"};
};

}  // namespace Halvorn
