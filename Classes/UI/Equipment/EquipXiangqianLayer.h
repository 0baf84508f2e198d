#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The four gem holes of a piece: punches them, sets gems, raises them and takes them out.
class CEquipXiangqianLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipXiangqianLayer.layout"};

  CEquipXiangqianLayer();
  void Initialize(uint64_t piece);
  void updateLayer() override;

 private:
  void tapHole(engine::Node* sender);
  void OnBtn_Punch_Click();
  void punch();
  void OnBtn_Unload_Click();

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_pEquipName{this, "m_pEquipName"};
  Parts<engine::Sprite, 4> holes_{this, "hole"};
  Parts<engine::Node, 4> gems_{this, "m_pNodeIcon"};
  Parts<engine::Label, 4> names_{this, "m_pGemName"}, effects_{this, "m_pGemEffect"};
  Part<engine::Button> m_pBtnUnload{this, "m_pBtnUnload"};
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
