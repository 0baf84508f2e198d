#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup that blocks all touches while the web server creates the order for a recharge (see doGetTransactionCode).
class ScRechargeWaitLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/RechargeWaitLayer.layout"};

  void onNodeLoaded() override;

 private:
  void updatetime(float);

  Part<engine::Sprite> spinner{this, "spinner"};
  Part<engine::RadialProgress> ring{this, "ring"};
  Part<engine::Label> dots{this, "dots"};  // one to three, after the text
  int dotsIndex_ = 0;
};

}  // namespace Halvorn
