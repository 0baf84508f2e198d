#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// First popup of the guild's trade. It shows the camp's level, offers the next one, and leads to the escorts and the
// robberies.
class CGHBusinessMainLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessMainLayer.layout"};

  CGHBusinessMainLayer();
  void updateLayer() override;

 private:
  // Level of the camp, as a picture.
  Part<engine::Sprite> m_pSpEscortLv{this, "m_pSpEscortLv"};

  // The camp's next level: caption, price and button, or a note for members who can't build it.
  Part<engine::Label> m_pTtf_Text{this, "m_pTtf_Text"};
  Part<engine::Label> m_pTtfContribute{this, "m_pTtfContribute"};
  Part<engine::Button> m_pBtnBuild{this, "m_pBtnBuild"};
  Part<engine::Label> note{this, "note"};
};

}  // namespace Halvorn
