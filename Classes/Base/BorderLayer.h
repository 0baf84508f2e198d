#pragma once

#include <array>

#include "engine/Sprite.h"

namespace Halvorn {

// Fills the empty space that is left beside the design area on screens with other proportions: with two banners, on the
// left and right or above and below. They show as soon as the game has started.
class CBorderLayer : public engine::Layer {
 public:
  CBorderLayer();
  void visit(engine::Renderer& renderer, const engine::Transform& parentToWorld) override;

 private:
  std::array<engine::Ref<engine::Sprite>, 2> banners_;
};

}  // namespace Halvorn
