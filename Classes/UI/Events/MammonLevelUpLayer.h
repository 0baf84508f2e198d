#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/EventTables.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// What the god of wealth gives at his level and at the next one, and what raising him costs.
class MammonLevelUpLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/MammonLevelUp.layout"};

  MammonLevelUpLayer();
  void updateLayer() override;

 private:
  struct Column {
    Part<engine::Label> level, silver, redPack, times;
    Parts<engine::Label, 4> properties;
  };
  void OnBtn_Mammon_LevelUp();
  static void show(const Column& column, const _MammonsBase& god);

  Column now_{{this, "lb_nowLevel"},
              {this, "lb_nowSilver"},
              {this, "lb_now_redPack"},
              {this, "lb_nowTimes"},
              {this, {"lb_nowWg", "lb_nowSf", "lb_nowNl", "lb_nowQx"}}};
  Column next_{{this, "lb_nextLevel"},
               {this, "lb_nextSilver"},
               {this, "lb_next_redPack"},
               {this, "lb_nextTimes"},
               {this, {"lb_nextWg", "lb_nextSf", "lb_nextNl", "lb_nextQx"}}};
  Part<engine::Node> m_pNodeNext{this, "m_pNodeNext"};
  Part<engine::Label> lb_upCost1{this, "lb_upCost1"};
  Part<engine::Label> lb_upCost2{this, "lb_upCost2"};
  Part<engine::Button> m_pLevelUp{this, "m_pLevelUp"};
};
}  // namespace Halvorn
