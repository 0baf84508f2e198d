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
  AttributePlaces attributes_{{{{this, "m_pAttribute0"}, {this, "m_MainAttrib"}},
                               {{this, "m_pAttribute1"}, {this, "m_Attrib1"}},
                               {{this, "m_pAttribute2"}, {this, "m_Attrib2"}},
                               {{this, "m_pAttribute3"}, {this, "m_Attrib3"}},
                               {{this, "m_pAttribute4"}, {this, "m_Attrib4"}}}};
  Part<engine::Label> m_Price{this, "m_Price"};
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
