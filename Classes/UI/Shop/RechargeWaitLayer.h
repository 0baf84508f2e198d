#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Lies over everything while the web server makes out the order of a recharge.
class ScRechargeWaitLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/RechargeWaitLayer.layout"};

  void onNodeLoaded() override;

 private:
  void updatetime(float);

  Part<engine::Sprite> spinner{this, "spinner"};
  Part<engine::RadialProgress> ring{this, "ring"};
  Part<engine::Label> dots{this, "dots"};
  int dotCount_ = 0;
};
}  // namespace Halvorn
