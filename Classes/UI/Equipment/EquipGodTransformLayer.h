#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Gives the divine attributes of a piece to another one of the same kind.
class CEquipGodTransformLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipGodTransformLayer.layout"};

  CEquipGodTransformLayer();
  void Initialize(uint64_t piece);
  void updateLayer() override;

 private:
  void OnBtn_Equip_Click();
  void OnBtn_Transform_Click();

  Part<engine::Node> m_pGodNode{this, "m_pGodNode"};
  Part<engine::Node> m_pNode{this, "m_pNode"};
  Part<engine::Label> m_pEffect{this, "m_pEffect"};
  Part<engine::Label> m_pEffect2{this, "m_pEffect2"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
