#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// What a skill is and does, wherever one is offered or won.
class CSkillInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillInfoLayer.layout", .fadeInSeconds = 0.3f};

  void Initialize(const Thing& skill);

 private:
  Part<engine::Node> m_pSkillIcon{this, "m_pSkillIcon"};
  Part<engine::Sprite> m_pSkillQuality{this, "m_pSkillQuality"};
  Part<engine::Label> m_pSkillName{this, "m_pSkillName"}, m_pSkillLevel{this, "m_pSkillLevel"},
      m_pSkillDescribe{this, "m_pSkillDescribe"}, m_pSkillEffect{this, "m_pSkillEffect"},
      m_UsePercent{this, "m_UsePercent"}, m_pSkillExp{this, "m_pSkillExp"}, cost{this, "cost"};
};

}  // namespace Halvorn
