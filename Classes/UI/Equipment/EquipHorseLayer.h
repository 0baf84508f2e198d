#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/ForgeTables.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page of the mount, which increases the lead hero's properties. The player pays ingots for the mount, and again
// for each further level.
class CEquipHorseLayer : public CGameLayer {
 public:
  CEquipHorseLayer();
  void updateLayer() override;

 private:
  void showMount();
  void showBonuses();
  void showNextLevel();
  void OnBtn_Active_Click();

  // The mount.
  Part<engine::Sprite> m_pHorse{this, "m_pHorse"};
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfZhanli{this, "m_pTtfZhanli"};          // combat power
  Part<engine::Label> m_lbHorseLevel{this, "m_lbHorseLevel"};      // level, on the picture
  Part<engine::Label> m_pTtfHorseLevel{this, "m_pTtfHorseLevel"};  // level and highest level
  Part<engine::ProgressBar> m_pProgressLevel{this, "m_pProgressLevel"};

  Part<engine::Layer> m_pProps{this, "m_pProps"};  // the bonuses

  // The button for the next level, with its conditions. They are hidden at the highest level, and `isHighest` appears
  // in their place.
  Part<engine::Node> m_pActiveNode{this, "m_pActiveNode"};  // contains the three labels below
  Part<engine::Label> m_pTtfLevelLimit{this, "m_pTtfLevelLimit"};
  Part<engine::Label> m_pTtfVipLimit{this, "m_pTtfVipLimit"};
  Part<engine::Label> m_pTtfCost{this, "m_pTtfCost"};
  Part<engine::Node> isHighest{this, "isHighest"};
};

}  // namespace Halvorn
