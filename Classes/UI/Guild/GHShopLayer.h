#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// The guild's shop sells for what its members have contributed.
class CGHShopLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHShopLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  Part<engine::Label> m_ShopTips{this, "m_ShopTips"};
  Part<engine::Node> note{this, "note"};
  Part<engine::Layer> m_pShopContain{this, "m_pShopContain"};
  engine::Ref<RowList> goods_;
};

}  // namespace Halvorn
