#pragma once

#include "Classes/UI/Skills/SkillPage.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Feeds up to eight spare skills to one, which gets their experience.
class CSkillShengjiLayer : public SkillPage {
 public:
  static constexpr size_t kFood = 8;

  CSkillShengjiLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void OnBtn_MainSkill_Click();
  void OnBtn_EatenSkill_Click();
  void OnBtn_Push_Click();
  void OnBtn_LianHua_Click();

  Part<engine::Node> m_MainSkillIcon{this, "m_MainSkillIcon"}, m_Arrow{this, "m_Arrow"};
  Part<engine::Label> m_MainSkillName{this, "m_MainSkillName"}, m_MainLevel{this, "m_MainLevel"},
      m_pSkillExp{this, "m_pSkillExp"}, m_pLianHuaExp{this, "m_pLianHuaExp"};
  Part<engine::ProgressBar> bar{this, "bar"};
  Parts<engine::Node, kFood> m_EatenSkillIcon{this, "m_EatenSkillIcon", 1};
  Parts<engine::Label, kFood> m_LianSkillName{this, "m_LianSkillName", 1},
      m_LianSkillLevel{this, "m_LianSkillLevel", 1};
};

}  // namespace Halvorn
