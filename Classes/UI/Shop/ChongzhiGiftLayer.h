#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Tab of the activity centre with the gift for recharges. The player can claim the gift once for each recharge, up to a
// limit. Below the gift, the tab sells the mall's goods.
class CChongzhiGiftLayer : public CGameLayer {
 public:
  CChongzhiGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Jiangli_Click();

  Part<engine::Label> m_giftDes{this, "m_giftDes"};
  Part<engine::Label> m_giftLeftTimes{this, "m_giftLeftTimes"};  // claims so far, and limit
  Part<engine::Button> m_btnJiangli{this, "m_btnJiangli"};

  Part<engine::Layer> m_giftLayer{this, "m_giftLayer"};  // placeholder of the mall's goods
  engine::Ref<RowList> goods_;
};

}  // namespace Halvorn
