#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// What the forge offers right now, an item or a piece of equipment, for smelting points. Two other offers a day are
// free.
class CEquipNormalForgeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipNormalForgeLayer.layout"};

  CEquipNormalForgeLayer();
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Forge_Click();
  void OnBtn_Refresh_Click();

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_EquipName{this, "m_EquipName"};
  Part<engine::Label> m_lbProhibitTips1{this, "m_lbProhibitTips1"};
  Part<engine::Label> m_pOwnerType{this, "m_pOwnerType"};
  Part<engine::Label> m_Price{this, "m_Price"};
  Part<engine::Label> m_pRefreshCount{this, "m_pRefreshCount"};
};

}  // namespace Halvorn
