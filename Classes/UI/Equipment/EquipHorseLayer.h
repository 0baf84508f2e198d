#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The mount: what it gives at its level and at the next one, and what that takes.
class CEquipHorseLayer : public CGameLayer {
 public:
  CEquipHorseLayer();
  void updateLayer() override;

 private:
  void OnBtn_Active_Click();

  Part<engine::Sprite> m_pHorse{this, "m_pHorse"};
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfZhanli{this, "m_pTtfZhanli"};
  Part<engine::Label> m_lbHorseLevel{this, "m_lbHorseLevel"};
  Part<engine::Label> m_pTtfHorseLevel{this, "m_pTtfHorseLevel"};
  Part<engine::ProgressBar> m_pProgressLevel{this, "m_pProgressLevel"};
  Part<engine::Layer> m_pProps{this, "m_pProps"};
  Part<engine::Node> m_pActiveNode{this, "m_pActiveNode"}, isHighest{this, "isHighest"};
  Part<engine::Label> m_pTtfLevelLimit{this, "m_pTtfLevelLimit"};
  Part<engine::Label> m_pTtfVipLimit{this, "m_pTtfVipLimit"};
  Part<engine::Label> m_pTtfCost{this, "m_pTtfCost"};
};

}  // namespace Halvorn
