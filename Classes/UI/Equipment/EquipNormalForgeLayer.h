#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// The forge: a popup that offers a single item or piece of equipment. The player forges it for smelting points, or
// replaces it by another offer, which is a *refresh*. Two refreshes a day are free. (The forge for divine pieces is
// CEquipFastForgeLayer.)
class CEquipNormalForgeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipNormalForgeLayer.layout"};

  CEquipNormalForgeLayer();
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Forge_Click();
  void OnBtn_Refresh_Click();

  // The offer.
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};  // icon
  Part<engine::Label> m_EquipName{this, "m_EquipName"};
  Part<engine::Label> m_lbProhibitTips1{this, "m_lbProhibitTips1"};  // heading of the description
  Part<engine::Label> m_pOwnerType{this, "m_pOwnerType"};            // description

  Part<engine::Label> m_Price{this, "m_Price"};                  // in smelting points
  Part<engine::Label> m_pRefreshCount{this, "m_pRefreshCount"};  // free refreshes left today
};

}  // namespace Halvorn
