#pragma once

#include "Classes/UI/Skills/SkillFeed.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Page on which the player raises a skill by feeding other skills to it. SkillFeed.h has the rules.
class CSkillShengjiLayer : public SkillPage {
 public:
  CSkillShengjiLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void showFedSkill();
  void showExperience(const Data::CSkill& fedSkill);
  void showFood();
  void showFoodSkill(size_t index, const Data::CSkill* skill);

  void OnBtn_MainSkill_Click();
  void OnBtn_EatenSkill_Click();
  void OnBtn_Push_Click();
  void OnBtn_LianHua_Click();

  // The fed skill.
  Part<engine::Node> m_MainSkillIcon{this, "m_MainSkillIcon"};
  Part<engine::Label> m_MainSkillName{this, "m_MainSkillName"};
  Part<engine::Label> m_MainLevel{this, "m_MainLevel"};
  Part<engine::ProgressBar> bar{this, "bar"};
  Part<engine::Label> m_pSkillExp{this, "m_pSkillExp"};

  // The food, and the experience that it gives.
  Part<engine::Node> m_Arrow{this, "m_Arrow"};  // points from the food to the fed skill
  Parts<engine::Node, kMaxFood> m_EatenSkillIcon{this, "m_EatenSkillIcon", 1};
  Parts<engine::Label, kMaxFood> m_LianSkillName{this, "m_LianSkillName", 1};
  Parts<engine::Label, kMaxFood> m_LianSkillLevel{this, "m_LianSkillLevel", 1};
  Part<engine::Label> m_pLianHuaExp{this, "m_pLianHuaExp"};
};

}  // namespace Halvorn
