#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which officers and the leader choose whether to fight a boss of the guild's dungeon, or to heal him for a
// part of the guild's fund.
class CGHChapterTipLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterTipsLayer.layout"};

  CGHChapterTipLayer();
  void onNodeLoaded() override;

 private:
  void OnBtn_Reset_Click();
  void OnBtn_Battle_Click();

  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};
  uint32_t healingPrice_ = 0;
};

}  // namespace Halvorn
