#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The noble houses: a ladder of masters in five difficulties. The next one is challenged; those who were beaten can be
// swept once a day.
class CNobleBattleLayer : public CGameLayer {
 public:
  CNobleBattleLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  static constexpr int kDifficulties = 5, kStages = 13;  // in a difficulty; the last has one less

  int calLeastChapterInPass() const;  // the first stage that can be fought
  void show(int stage);
  void OnBtn_Difficulty_Click(int difficulty);
  void OnBtn_Battle_Click();
  void OnBtn_Sweep_Click();

  using Tab = Part<engine::Button>;
  std::array<Tab, kDifficulties> difficulties_{Tab{this, "m_btn_Nomal"}, Tab{this, "m_btn_High"},
                                               Tab{this, "m_btnHard"}, Tab{this, "m_btnLegend"},
                                               Tab{this, "m_btn_MieShi"}};
  Part<engine::Sprite> m_bossIcon{this, "m_bossIcon"};
  Part<engine::Label> m_pTitle{this, "m_pTitle"};
  Part<engine::Label> m_pUnitedName{this, "m_pUnitedName"};
  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pSkillName{this, "m_pSkillName"};
  Part<engine::Label> m_pDescInfo{this, "m_pDescInfo"};
  Part<engine::Label> m_pFirstBlood{this, "m_pFirstBlood"};
  Part<engine::Label> m_pDropTips{this, "m_pDropTips"};
  Part<engine::Label> m_pDropItems{this, "m_pDropItems"};
  Part<engine::Label> m_pDescDown{this, "m_pDescDown"};
  Part<engine::Label> m_pTips{this, "m_pTips"};
  Part<engine::Button> m_btn_Battle{this, "m_btn_Battle"};
  Part<engine::Button> m_btn_Sweep{this, "m_btn_Sweep"};
  Part<engine::Button> m_BtnLeft{this, "m_BtnLeft"};
  Part<engine::Button> m_BtnRight{this, "m_BtnRight"};
  int stage_ = 1;
};

}  // namespace Halvorn
