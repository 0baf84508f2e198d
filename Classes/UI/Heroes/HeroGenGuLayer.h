#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Trains what a hero is born with, once or ten times: it takes his potential, and the day's free trainings or ingots.
class CHeroGenGuLayer : public CGameLayer {
 public:
  CHeroGenGuLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void choose(bool ten);
  void OnBtn_PY_Click();

  bool ten_ = false;
  int price_ = 0;  // in ingots, as the player sees it
  Part<engine::Label> mTTFQianLi{this, "mTTFQianLi"}, mBaoJi{this, "mBaoJi"}, mRenXin{this, "mRenXin"};
  Part<engine::Label> mTTFPY1{this, "mTTFPY1"}, mTTFPY10{this, "mTTFPY10"}, cost{this, "cost"};
  Part<engine::Label> mFreePYTimes{this, "mFreePYTimes"}, mYuanBaoPYTimes{this, "mYuanBaoPYTimes"};
  Part<engine::Button> mBtnFree{this, "mBtnFree"}, mBtnYuanBao{this, "mBtnYuanBao"}, mBtn2{this, "mBtn2"};
};

}  // namespace Halvorn
