#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Tabs.h"

namespace Halvorn {

// The adventure hub: a tab for each event. The pages of the events show the model by themselves.
class CQiyuLayer : public CGameLayer {
 public:
  enum Tab { RushRiver, Dreamland, Valley, WorldBoss };

  CQiyuLayer();
  void onNodeLoaded() override;
  void onEnter() override;

  void SetHuoDongType(int tab);  // from outside; another tab hides that of the world boss until the next visit

  // The two screens of the world boss: before it comes, and while it can be fought.
  void showBoss(int screen);

 private:
  void show(int tab);

  GlobalScreenPointer<CQiyuLayer> globalPointer_;
  Part<engine::Layer> m_TableNode{this, "m_TableNode"};
  Part<engine::Button> m_pBtnRiver{this, "m_pBtnRiver"};
  Part<engine::Button> m_pBtnDreamland{this, "m_pBtnDreamland"};
  Part<engine::Button> m_pBtnValley{this, "m_pBtnValley"};
  Part<engine::Button> m_pBtnBoss{this, "m_pBtnBoss"};
  Tabs tabs_;
  engine::Ref<engine::Node> boss_;
  int bossScreen_ = 0;  // which of the two that is
};
extern CQiyuLayer* g_pHuodongLayer;

}  // namespace Halvorn
