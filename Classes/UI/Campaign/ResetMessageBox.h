#pragma once

#include <functional>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Dungeons.h"
#include "engine/Label.h"

namespace Halvorn {

// Asks before a dungeon begins anew for ingots. When the player has no reset left today, it says which VIP level has
// more.
class CResetMessageBox : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ResetMessageBox.layout"};

  CResetMessageBox();
  void Initialize(const Data::EventDungeons& dungeons, size_t dungeon);

 private:
  void OnBtn_OK_Click();

  Part<engine::Label> m_pText{this, "m_pText"}, stagesLeft{this, "stagesLeft"};
  std::function<void()> reset_ = [] {};
};

// Opens it, unless there is nothing to reset: a tip says so.
void askToReset(const Data::EventDungeons& dungeons, size_t dungeon);

}  // namespace Halvorn
