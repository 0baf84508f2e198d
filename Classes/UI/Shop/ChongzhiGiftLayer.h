#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A tab of the activity centre: the gift that comes with each recharge, as often as the server has granted it.
class CChongzhiGiftLayer : public CGameLayer {
 public:
  CChongzhiGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Jiangli_Click();

  Part<engine::Layer> m_giftLayer{this, "m_giftLayer"};
  Part<engine::Button> m_btnJiangli{this, "m_btnJiangli"};
  Part<engine::Label> m_giftDes{this, "m_giftDes"}, m_giftLeftTimes{this, "m_giftLeftTimes"};
  engine::Ref<RowList> goods_;
};

}  // namespace Halvorn
