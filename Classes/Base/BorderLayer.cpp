#include "Classes/Base/BorderLayer.h"

#include "Classes/Core/Assert.h"
#include "engine/Director.h"

namespace Halvorn {

using engine::BorderForm, engine::director;

CBorderLayer::CBorderLayer() {
  for (auto& banner : banners_) {
    banner = engine::Sprite::create("texture/border.png");
  }
  if (HALVORN_CHECK(banners_[0] && banners_[1], "No Banner!")) banners_[1]->setFlippedX(true);
}

void CBorderLayer::visit(engine::Renderer& renderer, const engine::Transform&) {
  const engine::View& view = director().view();
  const BorderForm form = view.borderForm();
  if (form == BorderForm::None || director().enterStep() == 0 || !banners_[0] || !banners_[1]) return;

  // The picture is made for the bar on the left. Turned it fits the one above, and mirrored those opposite.
  const bool above = form == BorderForm::AboveAndBelow;
  const engine::Size screen = view.screen(), picture = banners_[0]->size();
  const float bar = (above ? view.borderHeight() : view.borderWidth()) / 2;
  const float length = above ? screen.width : screen.height;
  const engine::Point first =
      above ? engine::Point{length / 2, screen.height - bar / 2} : engine::Point{bar / 2, length / 2};
  banners_[0]->setPosition(first);
  banners_[1]->setPosition(engine::Point{screen.width, screen.height} - first);

  const auto projection = renderer.projection();
  renderer.setProjection(engine::Renderer::Projection::Screen);
  for (const auto& banner : banners_) {
    banner->setScale(bar / picture.width, length / picture.height);
    banner->setRotation(above ? 90 : 0);
    banner->visit(renderer, {});
  }
  renderer.setProjection(projection);
}

}  // namespace Halvorn
