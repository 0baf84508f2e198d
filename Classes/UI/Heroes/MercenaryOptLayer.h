#pragma once

#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// The tab for attribute training in the popup for a partner's training. It has a button for each of the four modes (see
// AttributeTrainingMode). The button opens another popup, in which the player trains the partner in this mode.
class CMercenaryOptLayer : public CGameLayer {
 public:
  CMercenaryOptLayer();
  void setHero(uint64_t heroUid) { heroUid_ = heroUid; }
  void updateLayer() override;

 private:
  void EnterOptLayer(int mode);  // opens the popup for this mode

  uint64_t heroUid_ = 0;

  // Number of trainings for silver that are left today.
  Part<engine::Label> m_pSliverOptLabel{this, "m_pSliverOptLabel"};

  // The VIP levels that the other three modes need.
  Part<engine::Label> m_pHighOptLabel{this, "m_pHighOptLabel"};
  Part<engine::Label> m_pGoldOptLabel{this, "m_pGoldOptLabel"};
  Part<engine::Label> m_pExtremeOptLabel{this, "m_pExtremeOptLabel"};
};

}  // namespace Halvorn
