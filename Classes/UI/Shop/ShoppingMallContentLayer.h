#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that shows how many tokens the player has. A token is an item that the servers exchange for heroes. The game
// has no screen for this exchange yet.
class CShoppingMallContentLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/ScCangbaoLayer.layout"};
  static constexpr int kToken = 1;  // item id

  void updateLayer() override;

 private:
  Part<engine::Label> tokens{this, "tokens"};
};

}  // namespace Halvorn
