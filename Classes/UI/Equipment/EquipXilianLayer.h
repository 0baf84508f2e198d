#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of the reforging. For silver, the four stats of a piece of equipment get new random values. The old values are
// lost, even if they were better.
class CEquipXilianLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipXilianLayer.layout"};

  CEquipXilianLayer();
  void Initialize(uint64_t pieceUid);
  void updateLayer() override;

 private:
  void OnBtn_Xilian_Click();  // reforges the piece

  // The piece. The first icon and label are for its main property, the others for its stats.
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};  // icon
  Part<engine::Label> m_EquipName{this, "m_EquipName"};
  Part<engine::Label> m_EquipScore{this, "m_EquipScore"};
  Parts<engine::Sprite, 5> propertyIcons_{this, "m_pAttribute"};
  Parts<engine::Label, 5> properties_{this, {"m_MainAttrib", "m_Attrib1", "m_Attrib2", "m_Attrib3", "m_Attrib4"}};

  Part<engine::Label> m_Price{this, "m_Price"};
  uint64_t pieceUid_ = 0;
};

}  // namespace Halvorn
