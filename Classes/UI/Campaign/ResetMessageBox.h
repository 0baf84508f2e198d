#pragma once

#include <functional>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Dungeons.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that asks the player whether to reset a dungeon of the rush river or the valley for ingots. After a reset, he
// can win all its stages again on the same day. If he has no resets left today, the popup instead says how many he
// would have at the next VIP level. Usually, offerReset shows a tip in this case, and the popup doesn't open.
class CResetMessageBox : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ResetMessageBox.layout"};

  CResetMessageBox();
  void Initialize(const Data::EventDungeons& dungeons, size_t dungeon);

 private:
  void OnBtn_OK_Click();

  std::function<void()> onAccepted_ = [] {};
  Part<engine::Label> m_pText{this, "m_pText"};
  Part<engine::Label> stagesLeft{this, "stagesLeft"};
};

// Opens the popup that asks whether to reset a dungeon. If the player has no resets left today, or hasn't won any stage
// yet, shows a tip instead.
//
// The table marks some dungeons as impossible to reset. For such a dungeon of the rush river, the function does
// nothing. For one of the valley, it opens the popup without these checks, and the server refuses the reset.
void offerReset(const Data::EventDungeons& dungeons, size_t dungeon);

}  // namespace Halvorn
