#pragma once

#include <array>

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
  struct Slot {
    Part<engine::Node> item;
    Part<engine::Label> count, name;
  };
  void choose(bool ingots);
  void OnBtn_JinHua_Click();

  bool ingots_ = false;
  std::array<Slot, 5> slots_{{{{this, "mParent1"}, {this, "mCell1"}, {this, "item1"}},
                              {{this, "mParent2"}, {this, "mCell2"}, {this, "item2"}},
                              {{this, "mParent3"}, {this, "mCell3"}, {this, "item3"}},
                              {{this, "mParent4"}, {this, "mCell4"}, {this, "item4"}},
                              {{this, "mParent5"}, {this, "mCell5"}, {this, "item5"}}}};
  Part<engine::Label> mLeft{this, "mLeft"}, mRight{this, "mRight"}, mYSNameL{this, "mYSNameL"};
  Part<engine::Label> mYSNameR{this, "mYSNameR"}, mQianLIL{this, "mQianLIL"}, mQianLiR{this, "mQianLiR"};
  Part<engine::Node> content{this, "content"}, nobody{this, "nobody"}, after{this, "after"};
  Part<engine::Node> atLimit{this, "atLimit"};
  Part<engine::Label> mTTFNormal{this, "mTTFNormal"}, mTTFYuanBao{this, "mTTFYuanBao"};
  Part<engine::Button> mPBtnNormal{this, "mPBtnNormal"}, mPBtnYuanBao{this, "mPBtnYuanBao"};
  Part<engine::Button> mBtnJinHua{this, "mBtnJinHua"};
};

}  // namespace Halvorn
