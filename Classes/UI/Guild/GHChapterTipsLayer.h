#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// For officers and the leader, before they fight: the guild's funds can heal the boss.
class CGHChapterTipLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterTipsLayer.layout"};

  CGHChapterTipLayer();
  void onNodeLoaded() override;

 private:
  void OnBtn_Reset_Click();

  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};
  uint32_t price_ = 0;
};

}  // namespace Halvorn
