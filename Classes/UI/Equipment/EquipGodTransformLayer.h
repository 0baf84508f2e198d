#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player transfers the divine attributes of a piece of equipment to another piece of the same kind,
// the *receiver*. The first piece loses the attributes.
class CEquipGodTransformLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipGodTransformLayer.layout"};

  CEquipGodTransformLayer();
  void Initialize(uint64_t pieceUid);  // piece that loses the attributes
  void updateLayer() override;

 private:
  void OnBtn_Equip_Click();  // lets the player pick the receiving piece
  void OnBtn_Transform_Click();

  Part<engine::Node> m_pGodNode{this, "m_pGodNode"};     // icon of the piece that loses the attributes
  Part<engine::Node> m_pNode{this, "m_pNode"};           // icon of the receiver
  Part<engine::Label> m_pEffect{this, "m_pEffect"};      // first attribute
  Part<engine::Label> m_pEffect2{this, "m_pEffect2"};    // second attribute
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};  // price in silver

  uint64_t pieceUid_ = 0;
};

}  // namespace Halvorn
