#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Takes the name of a new role, and the code of a friend who has invited the player.
class CCreateNameLayer : public CGameLayer {
 public:
  CCreateNameLayer();
  void onEnter() override;

 private:
  void OnBtn_Random_Click();
  void OnBtn_EnterGame_Click();

  Part<engine::EditBox> mName{this, "mName"}, mCode{this, "mCode"};
};

}  // namespace Halvorn
