#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/PlayerTables.h"
#include "engine/Label.h"

namespace Halvorn {

// Tells of a feature that the player's new level has opened, and leads there.
class COpenFunctionLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/OpenFunctionLayer.layout"};

  COpenFunctionLayer();
  void Initialize(const FunctionOpen& function);

 private:
  void On_Btn_Go();

  const FunctionOpen* function_ = nullptr;
  Part<engine::Label> mTitle{this, "mTitle"}, mDescription{this, "mDescription"};
};

}  // namespace Halvorn
