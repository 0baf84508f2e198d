#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

// Popups about the lead hero's rebirth: see Reincarnation.h.
namespace Halvorn {

// Popup with the lead hero's reincarnation spirit, and with the bonuses of the last and the next rebirth. The player
// feeds pills to the spirit here, and lets the hero be reborn.
class ReincarnationLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationLayer.layout"};

  ReincarnationLayer();
  void updateLayer() override;

 private:
  void showSpirit();
  void showRebirths();
  void OnBtn_ZhuanSheng_Click();  // asks about a rebirth
  void OnBtn_UseExp_Click();      // opens the spirit's pills

  Part<engine::Layer> m_hero_head{this, "m_hero_head"};  // placeholder of the lead hero's figure

  // Both labels show the number of rebirths.
  Part<engine::Label> lb_reincarnation_name{this, "lb_reincarnation_name"};
  Part<engine::Label> lb_nowReincarnation{this, "lb_nowReincarnation"};

  Part<engine::Label> m_pLevel{this, "m_pLevel"};  // level of the spirit
  // The spirit's experience, and the experience that it needs for the next level, as a text and as a bar.
  Part<engine::Label> lb_EXP{this, "lb_EXP"};
  Part<engine::ProgressBar> bar{this, "bar"};

  // Bonuses that the hero gets from the spirit.
  Part<engine::Label> lb_num_sf{this, "lb_num_sf"};  // agility
  Part<engine::Label> lb_num_qx{this, "lb_num_qx"};  // stamina
  Part<engine::Label> lb_num_wg{this, "lb_num_wg"};  // strength
  Part<engine::Label> lb_num_ng{this, "lb_num_ng"};  // intelligence

  // The last rebirth.
  Part<engine::Label> lb_now_propertyAdd{this, "lb_now_propertyAdd"};  // bonuses of the last rebirth

  // The next rebirth.
  Part<engine::Node> node_next_property{this, "node_next_property"};     // contains the two labels below
  Part<engine::Label> lb_next_propertyAdd{this, "lb_next_propertyAdd"};  // bonuses of the next rebirth
  Part<engine::Label> needed{this, "needed"};                            // current and required level of the spirit

  // Shown in place of node_next_property if there is no further rebirth.
  Part<engine::Label> perfect{this, "perfect"};
};

// Popup in which the player confirms a rebirth, or a reset of the stages.
class ReincarnationTipsLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationTipsLayer.layout"};
  // Step that the player confirms in this popup.
  enum TipsNode { Rebirth, Reset };

  ReincarnationTipsLayer();
  void Initialize(TipsNode question);

 private:
  void showTitle(uint32_t titleTextId);
  void showRebirthQuestion();
  void showResetQuestion();
  void OnBtn_Menu_Sure();
  void requestRebirth();

  TipsNode question_ = Rebirth;
  Part<engine::Label> title{this, "title"};
  Part<engine::Button> m_pMenu_Sure{this, "m_pMenu_Sure"};

  // Shown before a rebirth.
  Part<engine::Node> node_zhuansheng{this, "node_zhuansheng"};           // contains the labels below
  Part<engine::Label> lb_prop1{this, "lb_prop1"};                        // required items
  Part<engine::Label> lb_zhuansheng_level{this, "lb_zhuansheng_level"};  // required level of the spirit
  Part<engine::Label> paid{this, "paid"};                                // reward for the won stages

  // Shown before a reset.
  Part<engine::Node> node_chongzhi{this, "node_chongzhi"};               // contains the labels below
  Part<engine::Label> lb_hadBattleChapter{this, "lb_hadBattleChapter"};  // number of won stages
  Part<engine::Label> lb_reward_name1{this, "lb_reward_name1"};          // name of the rewarded item
  Part<engine::Label> lb_number1{this, "lb_number1"};                    // number of these items
};

}  // namespace Halvorn
