#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/ForgeTables.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page of the mount, which increases the lead hero's properties. The player buys the mount and each further level
// with ingots.
class CEquipHorseLayer : public CGameLayer {
 public:
  CEquipHorseLayer();
  void updateLayer() override;

 private:
  void showMount();
  void showBonuses();
  void showNextLevel();
  void OnBtn_Active_Click();  // offers the mount's next level

  // The mount.
  Part<engine::Sprite> m_pHorse{this, "m_pHorse"};
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfZhanli{this, "m_pTtfZhanli"};          // combat power
  Part<engine::Label> m_lbHorseLevel{this, "m_lbHorseLevel"};      // level, on the picture
  Part<engine::Label> m_pTtfHorseLevel{this, "m_pTtfHorseLevel"};  // level and highest level, on the bar
  Part<engine::ProgressBar> m_pProgressLevel{this, "m_pProgressLevel"};

  Part<engine::Layer> m_pProps{this, "m_pProps"};  // list of the bonuses

  // The next level of the mount.
  Part<engine::Node> m_pActiveNode{this, "m_pActiveNode"};         // contains the button and these labels
  Part<engine::Label> m_pTtfLevelLimit{this, "m_pTtfLevelLimit"};  // required player level
  Part<engine::Label> m_pTtfVipLimit{this, "m_pTtfVipLimit"};      // required VIP level
  Part<engine::Label> m_pTtfCost{this, "m_pTtfCost"};              // price in ingots

  // Text that appears at the highest level, in place of `m_pActiveNode`.
  Part<engine::Node> isHighest{this, "isHighest"};
};

}  // namespace Halvorn
