#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// The four ways to cultivate a partner: for silver, or for ever more ingots.
class CMercenaryOptLayer : public CGameLayer {
 public:
  CMercenaryOptLayer();
  void setHero(uint64_t hero) { hero_ = hero; }
  void updateLayer() override;

 private:
  void EnterOptLayer(int mode);

  uint64_t hero_ = 0;
  Part<engine::Label> m_pSliverOptLabel{this, "m_pSliverOptLabel"}, m_pHighOptLabel{this, "m_pHighOptLabel"};
  Part<engine::Label> m_pGoldOptLabel{this, "m_pGoldOptLabel"}, m_pExtremeOptLabel{this, "m_pExtremeOptLabel"};
};

}  // namespace Halvorn
