#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The guild's dungeon: in each chapter a boss, whom all members fight together.
class CGHChapterBattleLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterBattleLayer.layout"};

  CGHChapterBattleLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Battle_Click();
  void showTime();

  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  Part<engine::Sprite> scene{this, "scene"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> story{this, "story"};
  Part<engine::ProgressBar> m_pCurProg{this, "m_pCurProg"};
  Part<engine::Label> m_pProgressNum{this, "m_pProgressNum"};
  Part<engine::Label> m_pleftTime{this, "m_pleftTime"};
  Part<engine::Node> m_pNodeLeftInfo{this, "m_pNodeLeftInfo"};
  Part<engine::Label> m_pRemainCount{this, "m_pRemainCount"};
  Part<engine::Node> m_lbWaitOpen{this, "m_lbWaitOpen"};
  Parts<engine::Node, 3> items_{this, "m_pItem", 1};
  Parts<engine::Label, 3> names_{this, "m_pName", 1};
  engine::Ref<Strip> chapters_;
};

// Fights the boss of the chapter on screen, unless a tip says why not.
void challengeBoss();

}  // namespace Halvorn
