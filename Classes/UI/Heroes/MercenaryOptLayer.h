#pragma once

#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// Attribute training, a tab of the popup for a partner's training. The player chooses one of four modes, which opens
// the popup for this mode (see MercenaryOptSetting.h).
class CMercenaryOptLayer : public CGameLayer {
 public:
  CMercenaryOptLayer();
  void setHero(uint64_t heroUid) { heroUid_ = heroUid; }
  void updateLayer() override;

 private:
  void EnterOptLayer(int mode);

  uint64_t heroUid_ = 0;

  // Texts beside the buttons: the trainings for silver that are left today, and the VIP levels for the other modes.
  Part<engine::Label> m_pSliverOptLabel{this, "m_pSliverOptLabel"};
  Part<engine::Label> m_pHighOptLabel{this, "m_pHighOptLabel"};
  Part<engine::Label> m_pGoldOptLabel{this, "m_pGoldOptLabel"};
  Part<engine::Label> m_pExtremeOptLabel{this, "m_pExtremeOptLabel"};
};

}  // namespace Halvorn
