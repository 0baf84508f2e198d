#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _SNobleBattleData;

// Page of the noble houses, which are famous families. The player fights their masters one after the other, and each
// master is a stage. The first 13 stages have the lowest of five difficulties, the next 13 the second one, and so on.
// The player can sweep a stage that he has won. After a victory or a sweep, the stage is closed until the next day.
class CNobleBattleLayer : public CGameLayer {
 public:
  CNobleBattleLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  static constexpr int kDifficulties = 5;

  int calLeastChapterInPass() const;  // the stage shown first
  void showStage(int stage);

  void updateNavigation();
  void updateActions();
  void showMaster(const _SNobleBattleData& row);
  void showFirstWinner();

  void onArrowTapped(int step);
  void OnBtn_Difficulty_Click(int difficulty);
  void OnBtn_Battle_Click();
  void OnBtn_Sweep_Click();

  int shownStage_ = 1;

  // Tabs of the difficulties, and arrows to the neighbouring stages.
  using Tab = Part<engine::Button>;
  std::array<Tab, kDifficulties> difficultyTabs_{Tab{this, "m_btn_Nomal"}, Tab{this, "m_btn_High"},
                                                 Tab{this, "m_btnHard"}, Tab{this, "m_btnLegend"},
                                                 Tab{this, "m_btn_MieShi"}};
  Part<engine::Button> m_BtnLeft{this, "m_BtnLeft"};
  Part<engine::Button> m_BtnRight{this, "m_BtnRight"};

  // The master and his house.
  Part<engine::Label> m_pTitle{this, "m_pTitle"};  // difficulty and number of the stage
  Part<engine::Sprite> m_bossIcon{this, "m_bossIcon"};
  Part<engine::Label> m_pUnitedName{this, "m_pUnitedName"};  // name of the house
  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pSkillName{this, "m_pSkillName"};
  Part<engine::Label> m_pDescInfo{this, "m_pDescInfo"};

  // The player who was the first to win the stage.
  Part<engine::Label> m_pFirstBlood{this, "m_pFirstBlood"};

  // Possible rewards, and their caption.
  Part<engine::Label> m_pDropTips{this, "m_pDropTips"};
  Part<engine::Label> m_pDropItems{this, "m_pDropItems"};

  // The battle and the sweep.
  Part<engine::Button> m_btn_Battle{this, "m_btn_Battle"};
  Part<engine::Label> m_pTips{this, "m_pTips"};  // why the player can't fight
  Part<engine::Button> m_btn_Sweep{this, "m_btn_Sweep"};
  Part<engine::Label> m_pDescDown{this, "m_pDescDown"};  // price of a sweep
};

// Returns the name of a difficulty. Here, the difficulties count from 1, as in the table of the stages. For an unknown
// difficulty, returns the name of the first.
const char* nobleDifficultyName(int difficulty);

}  // namespace Halvorn
