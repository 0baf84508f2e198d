#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Enhances a piece of equipment step by step, for silver and stones.
class CEquipQhLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipQhLayer.layout"};

  CEquipQhLayer();
  void Initialize(uint64_t piece);
  void updateLayer() override;

 private:
  void OnBtn_Streng_Click();

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_pName{this, "m_pName"};
  Part<engine::Label> m_PLevel{this, "m_PLevel"};
  Part<engine::Label> m_pScore{this, "m_pScore"};
  Parts<engine::Sprite, 5> icons_{this, "m_pAttribute"};
  Parts<engine::Label, 5> attributes_{this, {"m_pMainProp", "m_pWaiGong", "m_pShenFa", "m_pNeiGong", "m_pQiXue"}};
  Part<engine::Label> m_pAddProp{this, "m_pAddProp"};
  Part<engine::Node> stone{this, "stone"};
  Part<engine::Button> m_pBtnStreng{this, "m_pBtnStreng"};
  Part<engine::Node> price{this, "price"}, highest{this, "highest"};
  Part<engine::Label> afterwards{this, "afterwards"};          // what becomes of the enhancement
  Part<engine::Label> m_pStrengCost1{this, "m_pStrengCost1"};  // stones the player has
  Part<engine::Label> m_pStrengCost2{this, "m_pStrengCost2"};  // silver it takes
  Part<engine::Label> silver{this, "silver"};                  // and what the player has
  Part<engine::Label> m_pStrengCost3{this, "m_pStrengCost3"};  // stones it takes
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
