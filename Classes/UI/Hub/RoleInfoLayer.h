#pragma once

#include "Classes/Base/Bars.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The player's card: portrait, name, level, and what there is to spend.
class CRoleInfoLayer : public PlayerCard {
 public:
  CRoleInfoLayer();
  const Binding& binding() const override;
  void onEnter() override;
  void updateLayer() override;
  void ChangeShowMode(int mode) override;

  void DailyTaskBlink(bool claimable);

 private:
  OpenScreen<CRoleInfoLayer> open_;
  engine::Ref<engine::Label> m_RoleName, m_LevelValueNew, m_ExpText, m_VipLevel, m_SilverValue, m_YuanBaoValue,
      m_lb_ZhanLi;
  engine::Ref<engine::Sprite> m_NowExpPic, mRoleImage, m_pSpriteVip;
  engine::Ref<engine::Button> m_pBtnAssist;
};

extern CRoleInfoLayer* g_pRoleInfoLayer;

}  // namespace Halvorn
