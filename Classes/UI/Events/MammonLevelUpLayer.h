#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/EventTables.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The popup in which the player raises the level of his wealth god. It compares the current level with the next one,
// and shows the price.
class MammonLevelUpLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/MammonLevelUp.layout"};

  MammonLevelUpLayer();
  void updateLayer() override;

 private:
  // Labels that describe one level of the god.
  struct Column {
    Part<engine::Label> level;
    Part<engine::Label> silver;  // silver per tap
    Part<engine::Label> redPacket;
    Part<engine::Label> redPacketsPerDay;
    Parts<engine::Label, 4> properties;
  };
  static void showLevel(const Column& column, const _MammonsBase& level);
  void showPrice(const _MammonsBase& level);
  void OnBtn_Mammon_LevelUp();

  Column currentLevel_{{this, "lb_nowLevel"},
                       {this, "lb_nowSilver"},
                       {this, "lb_now_redPack"},
                       {this, "lb_nowTimes"},
                       {this, {"lb_nowWg", "lb_nowSf", "lb_nowNl", "lb_nowQx"}}};
  Column nextLevel_{{this, "lb_nextLevel"},
                    {this, "lb_nextSilver"},
                    {this, "lb_next_redPack"},
                    {this, "lb_nextTimes"},
                    {this, {"lb_nextWg", "lb_nextSf", "lb_nextNl", "lb_nextQx"}}};
  Part<engine::Node> m_pNodeNext{this, "m_pNodeNext"};  // contains the next level and the price

  Part<engine::Label> lb_upCost1{this, "lb_upCost1"};  // silver
  Part<engine::Label> lb_upCost2{this, "lb_upCost2"};  // items
  Part<engine::Button> m_pLevelUp{this, "m_pLevelUp"};
};

}  // namespace Halvorn
