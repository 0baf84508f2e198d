#include "Classes/Base/BorderLayer.h"

#include "Classes/Core/Assert.h"
#include "engine/Director.h"

namespace Halvorn {

CBorderLayer::CBorderLayer() {
  for (auto& banner : banners_) {
    banner = engine::Sprite::create("texture/border.png");
  }
  const bool hasBanners = banners_[0] && banners_[1];
  if (!HALVORN_CHECK(hasBanners, "No Banner!")) return;
  banners_[1]->setFlippedX(true);  // mirrors the banner on the opposite side
}

void CBorderLayer::visit(engine::Renderer& renderer, const engine::Transform&) {
  const engine::View& view = engine::director().view();
  const engine::BorderSides sides = view.borderSides();
  const bool hasGameStarted = engine::director().hasGameStarted();
  const bool hasBanners = banners_[0] && banners_[1];
  if (sides == engine::BorderSides::None || !hasGameStarted || !hasBanners) return;
  placeBanners(view);

  // The borders lie outside the design space, so the banners are drawn in the coordinates of the device's screen.
  const auto formerProjection = renderer.projection();
  renderer.setProjection(engine::Renderer::Projection::Screen);
  for (const auto& banner : banners_) {
    banner->visit(renderer, {});
  }
  renderer.setProjection(formerProjection);
}

// Moves the first banner to the border on the left or above, and the second banner to the opposite border.
void CBorderLayer::placeBanners(const engine::View& view) {
  const engine::Size screen = view.screenSize();
  const engine::Size picture = banners_[0]->size();
  engine::Point firstPosition;
  float rotation = 0;  // fits the border on the left
  float thickness = 0;
  float length = 0;

  // The view returns the thickness of both borders together.
  if (view.borderSides() == engine::BorderSides::AboveAndBelow) {
    rotation = 90;
    thickness = view.borderHeight() / 2;
    length = screen.width;
    firstPosition = {length / 2, screen.height - thickness / 2};
  } else {
    thickness = view.borderWidth() / 2;
    length = screen.height;
    firstPosition = {thickness / 2, length / 2};
  }
  banners_[0]->setPosition(firstPosition);
  banners_[1]->setPosition(engine::Point{screen.width, screen.height} - firstPosition);
  for (const auto& banner : banners_) {
    banner->setScale(thickness / picture.width, length / picture.height);
    banner->setRotation(rotation);
  }
}

}  // namespace Halvorn
