#pragma once

#include <array>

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

  struct Hole {
    Part<engine::Sprite> ground;
    Part<engine::Node> icon;
    Part<engine::Label> name, effect;
  };
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_pEquipName{this, "m_pEquipName"};
  std::array<Hole, 4> holes_{
      {{{this, "hole0"}, {this, "m_pNodeIcon0"}, {this, "m_pGemName0"}, {this, "m_pGemEffect0"}},
       {{this, "hole1"}, {this, "m_pNodeIcon1"}, {this, "m_pGemName1"}, {this, "m_pGemEffect1"}},
       {{this, "hole2"}, {this, "m_pNodeIcon2"}, {this, "m_pGemName2"}, {this, "m_pGemEffect2"}},
       {{this, "hole3"}, {this, "m_pNodeIcon3"}, {this, "m_pGemName3"}, {this, "m_pGemEffect3"}}}};
  Part<engine::Button> m_pBtnUnload{this, "m_pBtnUnload"};
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
