#pragma once

#include <array>

#include "engine/Sprite.h"

namespace Halvorn {

// Fills the empty borders of a device's screen whose proportions differ from the game's. Two banners cover them, either
// on the left and right, or above and below. They appear once the game has started.
class CBorderLayer : public engine::Layer {
 public:
  CBorderLayer();
  void visit(engine::Renderer& renderer, const engine::Transform& parentToWorld) override;

 private:
  void placeBanners(const engine::View& view);

  std::array<engine::Ref<engine::Sprite>, 2> banners_;
};

}  // namespace Halvorn
