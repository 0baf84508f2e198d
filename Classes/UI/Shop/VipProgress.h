#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// How far the player has come to the next VIP level. Recharge and VIP screen have it in their layouts.
class CVipProgress : public CGameLayer {
 public:
  void updateLayer() override;

 private:
  Part<engine::Label> m_pTips1{this, "m_pTips1"};  // what is still to be recharged,
  Part<engine::Label> m_pTips2{this, "m_pTips2"};  // for this level
  Part<engine::Label> m_pCurVipLevel{this, "m_pCurVipLevel"};
  Part<engine::Label> m_pTargetVipLevel{this, "m_pTargetVipLevel"};
  Part<engine::ProgressBar> m_pVipBar{this, "m_pVipBar"};
  Part<engine::Label> total{this, "total"};
  Part<engine::Node> further{this, "further"}, highest{this, "highest"};
};

}  // namespace Halvorn
