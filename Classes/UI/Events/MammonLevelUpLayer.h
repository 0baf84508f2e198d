#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/EventTables.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player raises the level of his wealth god, a figure that he taps for silver (see TapMammonLayer).
// It compares the current level with the next one, and shows the price of the next one.
class MammonLevelUpLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/MammonLevelUp.layout"};

  MammonLevelUpLayer();
  void updateLayer() override;

 private:
  // The labels that describe a level of the god. They are in one column of the popup.
  struct Column {
    Part<engine::Label> level;
    Part<engine::Label> silver;            // silver per tap
    Part<engine::Label> redPacket;         // type of the red packet that a victory releases
    Part<engine::Label> redPacketsPerDay;  // red packets that the player can open
    Parts<engine::Label, 4> properties;    // see _MammonsBase
  };
  static void showLevel(const Column& column, const _MammonsBase& level);
  void showPrice(const _MammonsBase& currentLevel);
  void OnBtn_Mammon_LevelUp();

  Column currentColumn_{{this, "lb_nowLevel"},
                        {this, "lb_nowSilver"},
                        {this, "lb_now_redPack"},
                        {this, "lb_nowTimes"},
                        {this, {"lb_nowWg", "lb_nowSf", "lb_nowNl", "lb_nowQx"}}};
  Column nextColumn_{{this, "lb_nextLevel"},
                     {this, "lb_nextSilver"},
                     {this, "lb_next_redPack"},
                     {this, "lb_nextTimes"},
                     {this, {"lb_nextWg", "lb_nextSf", "lb_nextNl", "lb_nextQx"}}};
  Part<engine::Node> m_pNodeNext{this, "m_pNodeNext"};  // contains nextColumn_ and the price

  Part<engine::Label> lb_upCost1{this, "lb_upCost1"};  // price in silver
  Part<engine::Label> lb_upCost2{this, "lb_upCost2"};  // price in items
  Part<engine::Button> m_pLevelUp{this, "m_pLevelUp"};
};

}  // namespace Halvorn
