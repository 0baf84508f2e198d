#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which officers and the leader choose whether to fight or to heal a boss of the guild's dungeon. After the
// healing, the members can fight the boss again, even if they have beaten him. The guild's fund pays for it.
class CGHChapterTipLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterTipsLayer.layout"};

  CGHChapterTipLayer();
  void onNodeLoaded() override;

 private:
  void OnBtn_Reset_Click();  // heals the boss
  void OnBtn_Battle_Click();

  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};  // text with the price
  uint32_t healingPrice_ = 0;
};

}  // namespace Halvorn
