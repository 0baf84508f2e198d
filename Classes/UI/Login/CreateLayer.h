#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Where the player of a new role picks its race, by a button or a swipe, and whether it is a man or a woman.
class CCreateLayer : public CGameLayer {
 public:
  CCreateLayer();
  void onNodeLoaded() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  void OnClickToChangeRoleImage(int race);
  void changeGenderMask(uint8_t sex);
  void OnBtn_Next_Click();

  int race_ = 1;
  uint8_t sex_ = 1;
  Parts<engine::Button, 3> races_{this, {"mBtnRen", "mBtnXian", "mBtnYao"}};         // from 1
  Parts<engine::Sprite, 2> portraits_{this, {"mRoleImageRight", "mRoleImageLeft"}};  // by sex
  Part<engine::Node> mRoleLayer{this, "mRoleLayer"};
  Part<engine::Label> mTTFZu{this, "mTTFZu"}, mTTFWordOne{this, "mTTFWordOne"};
};

}  // namespace Halvorn
