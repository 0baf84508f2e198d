#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Part of the popups for recharges and VIP levels. It shows the player's VIP level, and how much he still has to pay
// for recharges until he reaches the next one.
class CVipProgress : public CGameLayer {
 public:
  void updateLayer() override;

 private:
  // The bar, with the player's level on its left and the next level on its right.
  Part<engine::Label> m_pCurVipLevel{this, "m_pCurVipLevel"};
  Part<engine::Label> m_pTargetVipLevel{this, "m_pTargetVipLevel"};
  Part<engine::ProgressBar> m_pVipBar{this, "m_pVipBar"};
  Part<engine::Label> total{this, "total"};  // recharges so far, and required ones

  // Sentence with the missing amount and the next level. At the highest level, another text replaces it.
  Part<engine::Node> nextLevelSentence{this, "further"};
  Part<engine::Label> m_pTips1{this, "m_pTips1"};  // missing amount
  Part<engine::Label> m_pTips2{this, "m_pTips2"};  // next level
  Part<engine::Node> highestLevelText{this, "highest"};
};

}  // namespace Halvorn
