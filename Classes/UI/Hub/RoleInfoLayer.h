#pragma once

#include "Classes/Base/Bars.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The player's card on the hub: portrait, name, level, what there is to spend, and buttons to what concerns the player.
class CRoleInfoLayer : public PlayerCard {
 public:
  CRoleInfoLayer();
  void onEnter() override;
  void updateLayer() override;
  void ChangeShowMode(int mode) override;

 private:
  Part<engine::Label> m_RoleName{this, "m_RoleName"};
  Part<engine::Label> m_LevelValueNew{this, "m_LevelValueNew"};
  Part<engine::Label> m_ExpText{this, "m_ExpText"};
  Part<engine::Sprite> m_NowExpPic{this, "m_NowExpPic"};
  Part<engine::Label> m_VipLevel{this, "m_VipLevel"};
  Part<engine::Sprite> m_pSpriteVip{this, "m_pSpriteVip"};
  Part<engine::Label> m_SilverValue{this, "m_SilverValue"};
  Part<engine::Label> m_YuanBaoValue{this, "m_YuanBaoValue"};
  Part<engine::Label> m_lb_ZhanLi{this, "m_lb_ZhanLi"};
  Part<engine::Sprite> mRoleImage{this, "mRoleImage"};
  Part<engine::Button> m_pBtnAssist{this, "m_pBtnAssist"};
};

}  // namespace Halvorn
