#pragma once

#include "Classes/Base/Bars.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The player's card on the hub: his portrait, name, level and currencies, with buttons for the information about the
// player, VIP benefits, recharges, the daily welfare and the rankings.
class CRoleInfoLayer : public PlayerCard {
 public:
  CRoleInfoLayer();
  void onEnter() override;
  void updateLayer() override;
  void ChangeShowMode(int mode) override;

 private:
  Part<engine::Sprite> mRoleImage{this, "mRoleImage"};
  Part<engine::Label> m_RoleName{this, "m_RoleName"};
  Part<engine::Label> m_lb_ZhanLi{this, "m_lb_ZhanLi"};  // combat power of the lineup

  Part<engine::Label> m_LevelValueNew{this, "m_LevelValueNew"};
  Part<engine::Label> m_ExpText{this, "m_ExpText"};
  Part<engine::Sprite> m_NowExpPic{this, "m_NowExpPic"};  // progress bar of the experience

  Part<engine::Label> m_VipLevel{this, "m_VipLevel"};
  Part<engine::Sprite> m_pSpriteVip{this, "m_pSpriteVip"};

  Part<engine::Label> m_SilverValue{this, "m_SilverValue"};
  Part<engine::Label> m_YuanBaoValue{this, "m_YuanBaoValue"};  // ingots

  Part<engine::Button> m_pBtnAssist{this, "m_pBtnAssist"};  // opens the daily welfare
};

}  // namespace Halvorn
