#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "engine/Label.h"

namespace Halvorn {

// Rolls the four stats of a piece anew, for silver. What comes, comes.
class CEquipXilianLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipXilianLayer.layout"};

  CEquipXilianLayer();
  void Initialize(uint64_t piece);
  void updateLayer() override;

 private:
  void OnBtn_Xilian_Click();

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_EquipName{this, "m_EquipName"};
  Part<engine::Label> m_EquipScore{this, "m_EquipScore"};
  Parts<engine::Sprite, 5> icons_{this, "m_pAttribute"};
  Parts<engine::Label, 5> attributes_{this, {"m_MainAttrib", "m_Attrib1", "m_Attrib2", "m_Attrib3", "m_Attrib4"}};
  Part<engine::Label> m_Price{this, "m_Price"};
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
