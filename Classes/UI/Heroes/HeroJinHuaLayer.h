#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The next evolution of a hero: what it brings, and the items it takes. Missing ones can be made up for with ingots.
class CHeroJinHuaLayer : public CGameLayer {
 public:
  CHeroJinHuaLayer();
  void onEnter() override;
  void updateLayer() override;
  void evolved();

 private:
  void choose(bool ingots);
  void OnBtn_JinHua_Click();

  bool ingots_ = false;
  Parts<engine::Node, 5> items_{this, "mParent", 1};
  Parts<engine::Label, 5> counts_{this, "mCell", 1}, names_{this, "item", 1};
  Part<engine::Label> mLeft{this, "mLeft"}, mRight{this, "mRight"}, mYSNameL{this, "mYSNameL"};
  Part<engine::Label> mYSNameR{this, "mYSNameR"}, mQianLIL{this, "mQianLIL"}, mQianLiR{this, "mQianLiR"};
  Part<engine::Node> content{this, "content"}, nobody{this, "nobody"}, after{this, "after"};
  Part<engine::Node> atLimit{this, "atLimit"};
  Part<engine::Label> mTTFNormal{this, "mTTFNormal"}, mTTFYuanBao{this, "mTTFYuanBao"};
  Part<engine::Button> mPBtnNormal{this, "mPBtnNormal"}, mPBtnYuanBao{this, "mPBtnYuanBao"};
  Part<engine::Button> mBtnJinHua{this, "mBtnJinHua"};
};

}  // namespace Halvorn
