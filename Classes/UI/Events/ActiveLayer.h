#pragma once

#include <array>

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
  void askServer() override;
  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

 private:
  static bool mayOpen(int tab);
  void showCount(size_t tab, int count);

  struct Header {
    Part<engine::Button> button;
    Part<engine::Node> badge;
    Part<engine::Label> count;
  };
  std::array<Header, 6> headers_{{{{this, "tab0"}, {this, "badge0"}, {this, "count0"}},
                                  {{this, "tab1"}, {this, "badge1"}, {this, "count1"}},
                                  {{this, "tab2"}, {this, "badge2"}, {this, "count2"}},
                                  {{this, "tab3"}, {this, "badge3"}, {this, "count3"}},
                                  {{this, "tab4"}, {this, "badge4"}, {this, "count4"}},
                                  {{this, "tab5"}, {this, "badge5"}, {this, "count5"}}}};
  Part<engine::Button> m_pBtnDanchong{this, "m_pBtnDanchong"};
  Part<engine::Layer> m_TableNode{this, "m_TableNode"};
  Tabs tabs_;
};

}  // namespace Halvorn
