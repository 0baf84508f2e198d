#pragma once

#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Login/RoleNames.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Page on which the player chooses the character class and the sex of a new role. A tap on one of the two portraits
// chooses the sex. The buttons and horizontal swipes choose the character class.
class CCreateLayer : public CGameLayer {
 public:
  CCreateLayer();
  void onNodeLoaded() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  void OnClickToChangeRoleImage(int characterClass);
  void changeGenderMask(uint8_t sex);
  void OnBtn_Next_Click();

  int characterClass_ = 1;
  uint8_t sex_ = Sex::Male;

  // Buttons of the character classes 1 to 3.
  Parts<engine::Button, 3> classButtons_{this, {"mBtnRen", "mBtnXian", "mBtnYao"}};
  // Pictures of the woman and the man, indexed by Sex.
  Parts<engine::Sprite, 2> portraits_{this, {"mRoleImageRight", "mRoleImageLeft"}};
  Part<engine::Node> mRoleLayer{this, "mRoleLayer"};  // area of the portraits, for touches

  // The character class: its motto and its description.
  Part<engine::Label> mTTFZu{this, "mTTFZu"};
  Part<engine::Label> mTTFWordOne{this, "mTTFWordOne"};
};

}  // namespace Halvorn
