#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The furnace: melts up to six pieces down, and leads to both kinds of forge, where its points make new ones.
class CEquipSmeltLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipSmeltLayer.layout"};

  CEquipSmeltLayer();
  void updateLayer() override;
  void onSmelted();  // the plainest pieces are picked anew, so that the next smelting is a tap away

 private:
  void OnBtn_Equip_Click();
  void OnBtn_AutoSelect_Click();
  void OnBtn_Smelt_Click();
  void OnBtn_NormalForge_Click();

  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"};
  Part<engine::Label> gain{this, "gain"};
  Part<engine::Button> m_pBtnAutoSelect{this, "m_pBtnAutoSelect"};
  Part<engine::Button> m_pBtnSmelt{this, "m_pBtnSmelt"};
  Parts<engine::Node, 6> slots_{this, "m_pNode"};
};

}  // namespace Halvorn
