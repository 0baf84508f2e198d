#pragma once

#include "Classes/Base/Popups.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Popup for players without a guild. The player enters the name of a new guild, or the id of a guild that he searches
// for. The popup stays open until the server has accepted the input (see Classes/Replies/Guild.cpp).
class CGHCreateLayer : public CGameLayer {
 public:
  // Each purpose has its own layout.
  enum Purpose { Creation, Search };
  static constexpr PopupPlace kPlaceForCreation{.layout = "layout/gh/GHCreateLayer.layout"};
  static constexpr PopupPlace kPlaceForSearch{.layout = "layout/gh/GHSearchLayer.layout"};

  CGHCreateLayer();
  void Initialize(Purpose purpose) { purpose_ = purpose; }
  void updateLayer() override;

 private:
  void OnBtn_Confirm_Click();

  Part<engine::EditBox> input{this, "input"};
  Purpose purpose_ = Creation;
};

}  // namespace Halvorn
