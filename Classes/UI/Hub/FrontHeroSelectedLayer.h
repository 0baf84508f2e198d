#pragma once

#include <array>
#include <functional>

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Lies over a row of four heroes and tells which of them is tapped. It swallows every tap in its box.
class CFrontHeroSelectedLayer : public CGameLayer {
 public:
  CFrontHeroSelectedLayer();
  void Initialize(const std::array<engine::Node*, 4>& heroes);
  void setSelectCallback(std::function<void(int hero)> chosen) { chosen_ = std::move(chosen); }
  void ReleaseRelative() override { chosen_ = nullptr; }

  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  std::array<float, 4> places_{};  // x of each hero
  std::function<void(int hero)> chosen_;
};

}  // namespace Halvorn
