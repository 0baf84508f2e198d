#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/PlayerTables.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that announces a function of the game that the player's new level has unlocked. A button leads to the function.
class COpenFunctionLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/OpenFunctionLayer.layout"};

  COpenFunctionLayer();
  void Initialize(const FunctionOpen& function);

 private:
  void On_Btn_Close();
  void On_Btn_Go();

  const FunctionOpen* function_ = nullptr;
  Part<engine::Label> mTitle{this, "mTitle"};
  Part<engine::Label> mDescription{this, "mDescription"};
};

// Opens the popup for the next function that the player's level has unlocked and that wasn't announced yet. Does
// nothing if there is none, or while the beginner's guide is active.
//
// The function can belong to a lower level than the current one: the player may have gained several levels at once, or
// may have left the game before the announcement.
void announceNewFunction();

}  // namespace Halvorn
