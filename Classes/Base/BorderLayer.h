#pragma once

#include <array>

#include "engine/Sprite.h"

namespace Halvorn {

// Banners in the bars that are left beside the stage on screens of other proportions, once the game has started.
class CBorderLayer : public engine::Layer {
 public:
  CBorderLayer();
  void visit(engine::Renderer& renderer, const engine::Transform& parentToWorld) override;

 private:
  std::array<engine::Ref<engine::Sprite>, 2> banners_;
};

}  // namespace Halvorn
