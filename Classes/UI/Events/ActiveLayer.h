#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Label.h"

namespace Halvorn {

// The activity centre: a page with a tab for each activity.
class CActiveLayer : public CGameLayer {
 public:
  // The last tab, RechargeGifts, has no button in the row of tabs. Another button, which is visible while the tab
  // FirstRecharge is chosen, opens it.
  enum Tab { FirstRecharge, LevelRace, PowerRace, RedPackets, Invitations, Meal, RechargeGifts };

  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

  // A swipe leads to the next or the previous tab, but only among the first three tabs.
  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

 private:
  void onTabChosen(int tab);
  void showBadge(Tab tab, int count);

  // The buttons in the row of tabs. Each has a badge with the number of things that the player can claim on the tab.
  Parts<engine::Button, 6> tabButtons_{this, "tab"};
  Parts<engine::Node, 6> badges_{this, "badge"};
  Parts<engine::Label, 6> badgeNumbers_{this, "count"};

  Part<engine::Button> m_pBtnDanchong{this, "m_pBtnDanchong"};  // opens RechargeGifts
  Part<engine::Layer> m_TableNode{this, "m_TableNode"};         // parent of the tabs' contents
  Tabs tabs_;
};

}  // namespace Halvorn
