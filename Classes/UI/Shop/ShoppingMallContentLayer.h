#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// How many tokens the player has for heroes that can be chosen.
class CShoppingMallContentLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/ScCangbaoLayer.layout"};
  static constexpr int kToken = 1;  // the item
  void updateLayer() override;

 private:
  Part<engine::Label> tokens{this, "tokens"};
};

}  // namespace Halvorn
