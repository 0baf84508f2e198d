#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Label.h"

namespace Halvorn {

// The activity centre: a tab for the first recharge, the two races, red packets, invitations and the meal. From the
// first one a button leads to the gifts for further recharges.
class CActiveLayer : public CGameLayer {
 public:
  enum Tab { FirstRecharge, LevelRace, PowerRace, RedPackets, Invitations, Meal, RechargeGifts };

  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;
  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

 private:
  static bool mayOpen(int tab);
  void showCount(size_t tab, int count);

  Parts<engine::Button, 6> buttons_{this, "tab"};
  Parts<engine::Node, 6> badges_{this, "badge"};
  Parts<engine::Label, 6> counts_{this, "count"};
  Part<engine::Button> m_pBtnDanchong{this, "m_pBtnDanchong"};
  Part<engine::Layer> m_TableNode{this, "m_TableNode"};
  Tabs tabs_;
};

}  // namespace Halvorn
