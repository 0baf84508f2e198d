#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of the enhancement. For silver and stones, the player raises a piece of equipment level by level.
class CEquipQhLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipQhLayer.layout"};

  CEquipQhLayer();
  void Initialize(uint64_t pieceUid);
  void updateLayer() override;

 private:
  void showPieceDetails(const Data::CEquip& piece);
  void showPrice(const Data::CEquip& piece);
  void OnBtn_Streng_Click();  // enhances the piece

  // The piece. The first icon and label are for its main property, the others for its stats.
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};  // icon
  Part<engine::Label> m_pName{this, "m_pName"};
  Part<engine::Label> m_PLevel{this, "m_PLevel"};
  Part<engine::Label> m_pScore{this, "m_pScore"};
  Parts<engine::Sprite, 5> propertyIcons_{this, "m_pAttribute"};
  Parts<engine::Label, 5> properties_{this, {"m_pMainProp", "m_pWaiGong", "m_pShenFa", "m_pNeiGong", "m_pQiXue"}};

  Part<engine::Label> m_pAddProp{this, "m_pAddProp"};  // gain of the next level
  Part<engine::Label> afterwards{this, "afterwards"};  // advice about this enhancement

  // The price, and the stones and the silver that the player has.
  Part<engine::Node> price{this, "price"};                     // contains the other parts of this group
  Part<engine::Node> stone{this, "stone"};                     // icon
  Part<engine::Label> m_pStrengCost3{this, "m_pStrengCost3"};  // price in stones
  Part<engine::Label> m_pStrengCost1{this, "m_pStrengCost1"};  // the player's stones
  Part<engine::Label> m_pStrengCost2{this, "m_pStrengCost2"};  // price in silver
  Part<engine::Label> silver{this, "silver"};                  // the player's silver

  Part<engine::Node> highest{this, "highest"};  // shown at the highest level, in place of the price
  Part<engine::Button> m_pBtnStreng{this, "m_pBtnStreng"};

  uint64_t pieceUid_ = 0;
};

}  // namespace Halvorn
