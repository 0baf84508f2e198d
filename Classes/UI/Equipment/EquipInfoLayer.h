#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// All about a piece of equipment, and for the player's own what can be done with it. Of what nobody wears yet it shows
// what a new one has.
class CEquipInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipInfoLayer.layout"};

  CEquipInfoLayer();
  void Initialize(const Thing& piece);
  void Initialize(std::unique_ptr<Data::CEquip> piece);  // that the player hasn't got
  void Initialize(const GameNet::SSCEquip& piece);       // that another player wears
  void updateLayer() override;

 private:
  const Data::CEquip* piece() const;
  template <class Popup>
  void replaceBy();  // one that makes the piece better
  void showHoles(const Data::CEquip& piece);
  void OnBtn_Sell_Click();
  void OnBtn_XieXia_Click();
  void OnBtn_GenHuan_Click();

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_pEquipName{this, "m_pEquipName"};
  Part<engine::Label> m_pLableEquipType{this, "m_pLableEquipType"};
  Part<engine::Label> m_PLevel{this, "m_PLevel"};
  Part<engine::Label> m_pEquipScore{this, "m_pEquipScore"};
  Part<engine::Label> m_pOwner{this, "m_pOwner"};
  Parts<engine::Node, 4> holes_{this, "m_pGem"};
  Parts<engine::Sprite, 4> gems_{this, "m_pGemIcon"};
  Parts<engine::Node, 4> marks_{this, "m_pChoice"};
  Part<engine::ScrollView> m_pContainer{this, "m_pContainer"};
  Part<engine::Button> m_btnQiangHua{this, "m_btnQiangHua"};
  Part<engine::Button> m_btnXiLian{this, "m_btnXiLian"};
  Part<engine::Button> m_btnXiangQian{this, "m_btnXiangQian"};
  Part<engine::Button> m_btnBestQh{this, "m_btnBestQh"};
  Part<engine::Button> m_btnTunSi{this, "m_btnTunSi"};
  Part<engine::Button> m_btnChuanChen{this, "m_btnChuanChen"};
  Part<engine::Button> m_btnJinjie{this, "m_btnJinjie"};
  Part<engine::Button> m_btnSell{this, "m_btnSell"};
  Part<engine::Button> m_btnXieXia{this, "m_btnXieXia"};
  Part<engine::Button> m_btnGenhuan{this, "m_btnGenhuan"};
  Thing thing_;
  std::unique_ptr<Data::CEquip> preview_;  // what the player doesn't own
};

}  // namespace Halvorn
