#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup of the guild's shop. The player pays with his contribution, which he gets for check-ins and for battles in the
// guild's dungeon.
class CGHShopLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHShopLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  Part<engine::Label> m_ShopTips{this, "m_ShopTips"};  // the player's contribution
  Part<engine::Layer> m_pShopContain{this, "m_pShopContain"};
  engine::Ref<RowList> goods_;

  // Text that says that a better guild has more goods. It is hidden if the list needs its space.
  Part<engine::Node> note{this, "note"};
};

}  // namespace Halvorn
