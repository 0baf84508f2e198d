#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

// Popups about the lead hero's rebirth: see Reincarnation.h.
namespace Halvorn {

// Popup with the level of the lead hero's primordial spirit, and with the bonuses of the last and the next rebirth. The
// player feeds the spirit here, and lets the hero be reborn.
class ReincarnationLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationLayer.layout"};

  ReincarnationLayer();
  void updateLayer() override;

 private:
  void showSpirit();
  void showRebirths();
  void OnBtn_ZhuanSheng_Click();
  void OnBtn_UseExp_Click();

  Part<engine::Layer> m_hero_head{this, "m_hero_head"};  // placeholder of the lead hero's figure

  // Both labels show the number of rebirths.
  Part<engine::Label> lb_reincarnation_name{this, "lb_reincarnation_name"};
  Part<engine::Label> lb_nowReincarnation{this, "lb_nowReincarnation"};

  // The spirit: its level and its experience.
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> lb_EXP{this, "lb_EXP"};
  Part<engine::ProgressBar> bar{this, "bar"};

  // Bonuses of the spirit.
  Part<engine::Label> lb_num_sf{this, "lb_num_sf"};  // agility
  Part<engine::Label> lb_num_qx{this, "lb_num_qx"};  // stamina
  Part<engine::Label> lb_num_wg{this, "lb_num_wg"};  // strength
  Part<engine::Label> lb_num_ng{this, "lb_num_ng"};  // intelligence

  // The bonuses of the last rebirth, and those of the next one with the required level of the spirit.
  Part<engine::Label> lb_now_propertyAdd{this, "lb_now_propertyAdd"};
  Part<engine::Node> node_next_property{this, "node_next_property"};
  Part<engine::Label> lb_next_propertyAdd{this, "lb_next_propertyAdd"};
  Part<engine::Label> needed{this, "needed"};

  // Shown in place of node_next_property after the last rebirth.
  Part<engine::Label> perfect{this, "perfect"};
};

// Popup that asks the player before a rebirth, or before a reset of the stages. After a reset, he begins again with the
// first stage.
class ReincarnationTipsLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationTipsLayer.layout"};
  enum TipsNode { Rebirth, Reset };

  ReincarnationTipsLayer();
  void Initialize(TipsNode question);

 private:
  void showRebirth();
  void showReset();
  void OnBtn_Menu_Sure();
  void requestRebirth();

  TipsNode question_ = Rebirth;
  Part<engine::Label> title{this, "title"};
  Part<engine::Button> m_pMenu_Sure{this, "m_pMenu_Sure"};

  // The question about a rebirth: the required item and level of the spirit, and the reward for the won stages.
  Part<engine::Node> node_zhuansheng{this, "node_zhuansheng"};
  Part<engine::Label> lb_prop1{this, "lb_prop1"};
  Part<engine::Label> lb_zhuansheng_level{this, "lb_zhuansheng_level"};
  Part<engine::Label> paid{this, "paid"};

  // The question about a reset: the number of won stages, and the name and number of the items that they bring.
  Part<engine::Node> node_chongzhi{this, "node_chongzhi"};
  Part<engine::Label> lb_hadBattleChapter{this, "lb_hadBattleChapter"};
  Part<engine::Label> lb_reward_name1{this, "lb_reward_name1"};
  Part<engine::Label> lb_number1{this, "lb_number1"};
};

}  // namespace Halvorn
