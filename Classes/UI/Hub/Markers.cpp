#include "Classes/UI/Hub/Markers.h"

#include "engine/Sprite.h"

namespace Halvorn {

void setMarker(const engine::Ref<engine::Node>& button, bool shown) {
  constexpr int kMarkerTag = 2001;
  if (!button) return;
  if (!shown) return button->removeChildByTag(kMarkerTag);
  if (button->childByTag(kMarkerTag)) return;
  const auto point = engine::Sprite::create("texture/picture/pic_red_point.png");
  if (!point) return;
  point->setPosition(button->size().width - 8, button->size().height - 8);
  using namespace engine::act;
  point->run(forever(sequence(scaleTo(0.4f, 1.2f), scaleTo(0.4f, 1))));
  button->addChild(point, 10, kMarkerTag);
}

}  // namespace Halvorn
