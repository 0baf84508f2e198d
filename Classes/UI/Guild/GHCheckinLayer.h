#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The daily check-in: three ways to pay, and what each brings to the guild and to the player.
class CGHCheckinLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHCheckinLayer.layout"};

  CGHCheckinLayer();
  void updateLayer() override;

 private:
  static constexpr size_t kTiers = 3;
  void buy(size_t tier);

  struct Tier {
    Part<engine::Node> node;
    Part<engine::Label> cost, fund, experience, contribution;
    Part<engine::Button> buy;
  };
  std::array<Tier, kTiers> tiers_;
  Part<engine::Label> m_pCurPriContribution{this, "m_pCurPriContribution"};
};

}  // namespace Halvorn
