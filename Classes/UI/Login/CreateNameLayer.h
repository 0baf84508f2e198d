#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Page on which the player names his new role and creates it. If a friend has invited him to the game, he can also
// enter the friend's invitation code here.
class CCreateNameLayer : public CGameLayer {
 public:
  CCreateNameLayer();
  void onEnter() override;

 private:
  void OnBtn_Random_Click();
  void OnBtn_EnterGame_Click();

  Part<engine::EditBox> mName{this, "mName"};
  Part<engine::EditBox> mCode{this, "mCode"};  // invitation code
};

}  // namespace Halvorn
