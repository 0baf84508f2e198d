#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The furnace: a popup in which the player smelts up to six pieces of equipment at once. For them, he gets smelting
// points, which he spends in the two forges. Two buttons open the forges.
class CEquipSmeltLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipSmeltLayer.layout"};

  CEquipSmeltLayer();
  void updateLayer() override;

  // Called after the picked pieces were smelted. Picks the next pieces, so that the player can smelt them with a single
  // tap.
  void onSmelted();

 private:
  void showPickedPieces();
  void showRedPoints();
  void OnBtn_Equip_Click();  // opens the list in which the player picks pieces
  void OnBtn_AutoSelect_Click();
  void OnBtn_Smelt_Click();
  void OnBtn_NormalForge_Click();
  void OnBtn_FastForge_Click();

  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"};  // the player's smelting points
  Parts<engine::Node, 6> pieceIcons_{this, "m_pNode"};       // the picked pieces
  Part<engine::Label> gain{this, "gain"};                    // smelting points for the picked pieces
  Part<engine::Button> m_pBtnAutoSelect{this, "m_pBtnAutoSelect"};
  Part<engine::Button> m_pBtnSmelt{this, "m_pBtnSmelt"};
};

}  // namespace Halvorn
