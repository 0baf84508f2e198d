#pragma once

#include "Classes/Base/Popups.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Asks for a name, to found a guild, or for a number, to find one. It closes with the reply.
class CGHCreateLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kFound{.layout = "layout/gh/GHCreateLayer.layout"};
  static constexpr PopupPlace kSearch{.layout = "layout/gh/GHSearchLayer.layout"};
  enum Purpose { Found, Search };

  CGHCreateLayer();
  void updateLayer() override;
  void Initialize(Purpose purpose) { purpose_ = purpose; }

 private:
  void OnBtn_Confirm_Click();

  Part<engine::EditBox> input{this, "input"};
  Purpose purpose_ = Found;
};
}  // namespace Halvorn
