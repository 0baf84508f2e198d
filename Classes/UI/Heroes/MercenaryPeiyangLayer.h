#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Where a partner is trained: his cultivation, and from level 26 of the player special training.
class CMercenaryPeiyangLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryPeiyangLayer.layout"};
  void Initialize(uint64_t hero);
  void updateLayer() override;

 private:
  uint64_t hero_ = 0;
  Tabs tabs_;
  Part<engine::Node> m_pIcon{this, "m_pIcon"}, m_LayerSpecial{this, "m_LayerSpecial"};
  Part<engine::Sprite> m_pSpriteProfession{this, "m_pSpriteProfession"};
  Part<engine::Label> m_pTtfRoleName{this, "m_pTtfRoleName"}, m_pTtfCareer{this, "m_pTtfCareer"};
  Part<engine::Label> m_pTtfMainAttr{this, "m_pTtfMainAttr"}, strength{this, "strength"};
  Part<engine::Button> m_pBtnNomalPY{this, "m_pBtnNomalPY"}, m_pBtnSpecialPY{this, "m_pBtnSpecialPY"};
};

}  // namespace Halvorn
