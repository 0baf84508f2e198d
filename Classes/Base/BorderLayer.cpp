#include "Classes/Base/BorderLayer.h"

#include "Classes/Core/Assert.h"
#include "engine/Director.h"

namespace Halvorn {

CBorderLayer::CBorderLayer() {
  for (auto& banner : banners_) {
    banner = engine::Sprite::create("texture/border.png");
  }
  const bool hasBanners = banners_[0] && banners_[1];
  if (HALVORN_CHECK(hasBanners, "No Banner!")) banners_[1]->setFlippedX(true);
}

void CBorderLayer::visit(engine::Renderer& renderer, const engine::Transform&) {
  const engine::View& view = engine::director().view();
  const engine::BorderForm form = view.borderForm();
  const bool hasGameStarted = engine::director().enterStep() != 0;
  const bool hasBanners = banners_[0] && banners_[1];
  if (form == engine::BorderForm::None || !hasGameStarted || !hasBanners) return;

  // The picture is made for the space on the left. The one above is turned, and those on the opposite sides are
  // mirrored.
  const bool isAboveAndBelow = form == engine::BorderForm::AboveAndBelow;
  const engine::Size screen = view.screen();
  const engine::Size picture = banners_[0]->size();
  const float width = (isAboveAndBelow ? view.borderHeight() : view.borderWidth()) / 2;
  const float length = isAboveAndBelow ? screen.width : screen.height;
  const engine::Point leftMiddle{width / 2, length / 2};
  const engine::Point topMiddle{length / 2, screen.height - width / 2};
  const engine::Point firstMiddle = isAboveAndBelow ? topMiddle : leftMiddle;
  banners_[0]->setPosition(firstMiddle);
  banners_[1]->setPosition(engine::Point{screen.width, screen.height} - firstMiddle);

  const auto formerProjection = renderer.projection();
  renderer.setProjection(engine::Renderer::Projection::Screen);
  for (const auto& banner : banners_) {
    banner->setScale(width / picture.width, length / picture.height);
    banner->setRotation(isAboveAndBelow ? 90 : 0);
    banner->visit(renderer, {});
  }
  renderer.setProjection(formerProjection);
}

}  // namespace Halvorn
