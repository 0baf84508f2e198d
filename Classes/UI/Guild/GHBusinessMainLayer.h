#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Main popup of the guild's trade. It leads to the escorts and the robberies. It also shows the level of the camp,
// where the escorts begin, and offers its upgrade.
class CGHBusinessMainLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessMainLayer.layout"};

  CGHBusinessMainLayer();
  void updateLayer() override;

 private:
  // Picture with the level of the camp.
  Part<engine::Sprite> m_pSpEscortLv{this, "m_pSpEscortLv"};

  // The camp's upgrade, see CampUpgradeNodes.
  Part<engine::Label> m_pTtf_Text{this, "m_pTtf_Text"};
  Part<engine::Label> m_pTtfContribute{this, "m_pTtfContribute"};
  Part<engine::Button> m_pBtnBuild{this, "m_pBtnBuild"};
  Part<engine::Label> note{this, "note"};
};

}  // namespace Halvorn
