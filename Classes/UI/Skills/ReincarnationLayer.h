#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// The lead hero's rebirths: how far his spirit is, what the last one gave, and what the next one gives.
class ReincarnationLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationLayer.layout"};

  ReincarnationLayer();
  void updateLayer() override;

 private:
  void OnBtn_ZhuanSheng_Click();
  void OnBtn_UseExp_Click();

  Part<engine::Layer> m_hero_head{this, "m_hero_head"};
  Part<engine::Label> lb_reincarnation_name{this, "lb_reincarnation_name"},
      lb_nowReincarnation{this, "lb_nowReincarnation"}, m_pLevel{this, "m_pLevel"}, lb_EXP{this, "lb_EXP"},
      lb_num_sf{this, "lb_num_sf"}, lb_num_qx{this, "lb_num_qx"}, lb_num_wg{this, "lb_num_wg"},
      lb_num_ng{this, "lb_num_ng"}, lb_now_propertyAdd{this, "lb_now_propertyAdd"},
      lb_next_propertyAdd{this, "lb_next_propertyAdd"}, needed{this, "needed"}, perfect{this, "perfect"};
  Part<engine::Node> node_next_property{this, "node_next_property"};
  Part<engine::ProgressBar> bar{this, "bar"};
};

// Asks before a rebirth, or before the stages begin anew.
class ReincarnationTipsLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationTipsLayer.layout"};
  enum TipsNode { Rebirth, Reset };

  ReincarnationTipsLayer();
  void Initialize(TipsNode about);

 private:
  void OnBtn_Menu_Sure();

  TipsNode about_ = Rebirth;
  Part<engine::Label> title{this, "title"}, lb_prop1{this, "lb_prop1"}, paid{this, "paid"},
      lb_zhuansheng_level{this, "lb_zhuansheng_level"}, lb_reward_name1{this, "lb_reward_name1"},
      lb_number1{this, "lb_number1"}, lb_hadBattleChapter{this, "lb_hadBattleChapter"};
  Part<engine::Node> node_zhuansheng{this, "node_zhuansheng"}, node_chongzhi{this, "node_chongzhi"};
  Part<engine::Button> m_pMenu_Sure{this, "m_pMenu_Sure"};
};

}  // namespace Halvorn
