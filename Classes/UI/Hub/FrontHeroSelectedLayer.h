#pragma once

#include <array>
#include <functional>

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Transparent layer above a row of four heroes. Reports which hero the player taps, and lets no tap pass to the nodes
// below. No layout contains this layer yet.
class CFrontHeroSelectedLayer : public CGameLayer {
 public:
  CFrontHeroSelectedLayer();
  // Sets the four heroes, from left to right.
  void Initialize(const std::array<engine::Node*, 4>& heroes);
  // Sets the function that is called after a tap. `hero` is the index of the tapped hero.
  void setSelectCallback(std::function<void(int hero)> onTapped) { onTapped_ = std::move(onTapped); }
  void ReleaseRelative() override { onTapped_ = nullptr; }

  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  std::array<float, 4> heroCentres_{};  // x coordinates
  std::function<void(int hero)> onTapped_;
};

}  // namespace Halvorn
