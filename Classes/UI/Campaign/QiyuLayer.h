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

  // Chooses the tab of the rush river, the dreamland or the valley. Hides the button of the world boss until the player
  // opens the page again. For the tab of the world boss, call showBoss instead.
  void SetHuoDongType(int tab);

  // Chooses the tab of the world boss, and shows one of its two screens there. `pageId` is Page::WorldBossIntro while
  // the players wait for the boss, and Page::WorldBoss while they can attack him.
  void showBoss(int pageId);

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

  // The screen of the world boss, and its page id. The screen is null until its tab is chosen.
  engine::Ref<engine::Node> bossScreen_;
  int bossPageId_ = 0;
};
extern CQiyuLayer* g_pHuodongLayer;

}  // namespace Halvorn
