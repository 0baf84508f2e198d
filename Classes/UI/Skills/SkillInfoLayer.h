#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with the information about a skill. It opens after a tap on the skill's icon, whether the player has the skill
// or not.
class CSkillInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillInfoLayer.layout", .fadeInSeconds = 0.3f};

  void Initialize(const Thing& skill);

 private:
  Part<engine::Node> m_pSkillIcon{this, "m_pSkillIcon"};
  Part<engine::Label> m_pSkillName{this, "m_pSkillName"};
  Part<engine::Label> m_pSkillLevel{this, "m_pSkillLevel"};
  Part<engine::Sprite> m_pSkillQuality{this, "m_pSkillQuality"};

  Part<engine::Label> cost{this, "cost"};
  Part<engine::Label> m_UsePercent{this, "m_UsePercent"};  // chance that a hero uses it
  Part<engine::Label> m_pSkillExp{this, "m_pSkillExp"};

  Part<engine::Label> m_pSkillDescribe{this, "m_pSkillDescribe"};
  Part<engine::Label> m_pSkillEffect{this, "m_pSkillEffect"};
};

}  // namespace Halvorn
