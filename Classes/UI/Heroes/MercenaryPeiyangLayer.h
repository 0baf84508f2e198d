#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The popup for a partner's training. It has two tabs: attribute training and special training. The player needs a
// certain level for the second one.
class CMercenaryPeiyangLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryPeiyangLayer.layout"};
  void Initialize(uint64_t heroUid);
  void updateLayer() override;

 private:
  uint64_t heroUid_ = 0;

  // The partner.
  Part<engine::Node> m_pIcon{this, "m_pIcon"};  // head
  Part<engine::Label> m_pTtfRoleName{this, "m_pTtfRoleName"};
  Part<engine::Label> strength{this, "strength"};                         // combat power
  Part<engine::Sprite> m_pSpriteProfession{this, "m_pSpriteProfession"};  // symbol of his character class
  Part<engine::Label> m_pTtfCareer{this, "m_pTtfCareer"};                 // name of his character class
  Part<engine::Label> m_pTtfMainAttr{this, "m_pTtfMainAttr"};             // most important attribute of the class

  // The tabs.
  Tabs tabs_;
  Part<engine::Button> m_pBtnNomalPY{this, "m_pBtnNomalPY"};      // attribute training
  Part<engine::Button> m_pBtnSpecialPY{this, "m_pBtnSpecialPY"};  // special training
  Part<engine::Node> m_LayerSpecial{this, "m_LayerSpecial"};      // contains the contents of both tabs
};

}  // namespace Halvorn
