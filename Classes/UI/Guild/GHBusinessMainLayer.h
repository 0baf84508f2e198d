#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Where the guild's trade begins: its camp, the escorts, and the robberies.
class CGHBusinessMainLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessMainLayer.layout"};

  CGHBusinessMainLayer();
  void updateLayer() override;

 private:
  Part<engine::Sprite> m_pSpEscortLv{this, "m_pSpEscortLv"};
  Part<engine::Label> m_pTtfContribute{this, "m_pTtfContribute"};
  Part<engine::Label> m_pTtf_Text{this, "m_pTtf_Text"};
  Part<engine::Button> m_pBtnBuild{this, "m_pBtnBuild"};
  Part<engine::Label> note{this, "note"};
};

// What the next level of the camp costs, for those who may build it: caption, price and button. For others a note.
void showCampPrice(const engine::Ref<engine::Label>& caption, const engine::Ref<engine::Label>& price,
                   const engine::Ref<engine::Button>& build, const engine::Ref<engine::Label>& note);

}  // namespace Halvorn
