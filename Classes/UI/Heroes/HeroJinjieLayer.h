#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The places of the party, and who stands on them.
class CHeroJinjieLayer : public CGameLayer {
 public:
  CHeroJinjieLayer();
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

 private:
  static constexpr size_t kPlaces = 6;
  void choose(int place);
  void OnBtn_BuzhenExchange_Click();

  int chosen_ = 0;
  std::array<int, kPlaces> shown_{};  // the picture of who stands there
  Parts<engine::Layer, kPlaces> m_HeroImage{this, "m_HeroImage"};
  Parts<engine::Label, kPlaces> names_{this, "name"};
  Parts<engine::Node, kPlaces> frames_{this, "frame"};
};

}  // namespace Halvorn
