#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Tabs.h"

namespace Halvorn {

// Page of the adventure hub. It has a tab for each adventure: the rush river, the dreamland, the valley and the world
// boss.
class CQiyuLayer : public CGameLayer {
 public:
  enum Tab { RushRiver, Dreamland, Valley, WorldBoss };

  CQiyuLayer();
  void onNodeLoaded() override;
  void onEnter() override;

  // Chooses one of the first three tabs. The button of the world boss disappears until the player opens the page again.
  // Choosing the world boss works, too, but reports a failed check.
  void SetHuoDongType(int tab);

  // Chooses the tab of the world boss, and shows one of its two screens there: Page::WorldBossIntro while the players
  // wait for the boss, or Page::WorldBoss while they can attack him.
  void showBoss(int screen);

 private:
  void showTab(int tab);
  bool loadBossScreen();

  GlobalScreenPointer<CQiyuLayer> globalPointer_;

  Tabs tabs_;
  Part<engine::Layer> m_TableNode{this, "m_TableNode"};  // parent of the tabs' contents
  Part<engine::Button> m_pBtnRiver{this, "m_pBtnRiver"};
  Part<engine::Button> m_pBtnDreamland{this, "m_pBtnDreamland"};
  Part<engine::Button> m_pBtnValley{this, "m_pBtnValley"};
  Part<engine::Button> m_pBtnBoss{this, "m_pBtnBoss"};

  // The screen of the world boss, which is null until its tab is chosen, and its interface id.
  engine::Ref<engine::Node> bossScreen_;
  int bossScreenId_ = 0;
};
extern CQiyuLayer* g_pHuodongLayer;

}  // namespace Halvorn
