#include "Classes/Extern/EndShadows.h"

#include <algorithm>

namespace Halvorn {
namespace {

// Creates the shadow for the upper or the lower edge of the list's window. `edgeHeight` is the height of this edge in
// the window. The picture is darkest at its own upper edge, so the shadow at the lower edge must be turned upside down.
engine::Ref<engine::Sprite> createSprite(const engine::ScrollView& list, float edgeHeight, float rotation) {
  const auto sprite = engine::Sprite::create("texture/pic/pic_guangying.png");
  if (!sprite) return nullptr;

  const engine::Size window = list.size();
  sprite->setAnchor(0.5f, 1);
  sprite->setPosition(list.position() + engine::Point{window.width / 2, edgeHeight});
  sprite->setScaleX(window.width / sprite->size().width);
  sprite->setRotation(rotation);
  sprite->setOpacity(0);
  return sprite;
}

}  // namespace

void EndShadows::create(const engine::ScrollView& list, engine::Node& parent, int z) {
  constexpr float kUpright = 0;
  constexpr float kUpsideDown = 180;
  if (top_.sprite) return;

  top_.sprite = createSprite(list, list.size().height, kUpright);
  bottom_.sprite = createSprite(list, 0, kUpsideDown);
  parent.addChild(top_.sprite, z);
  parent.addChild(bottom_.sprite, z);
}

void EndShadows::update(const engine::ScrollView& list, const engine::Touch& touch) {
  const bool canScroll = list.contentSize().height > list.size().height;
  if (!top_.sprite || !bottom_.sprite || !canScroll) return;

  const bool isAtTop = list.offset().y <= list.minOffset().y;
  const bool isAtBottom = list.offset().y >= list.maxOffset().y;
  const float distanceToFullShadow = list.size().height / 2;
  updateShadow(top_, isAtTop, touch.location.y, distanceToFullShadow);
  updateShadow(bottom_, isAtBottom, touch.location.y, distanceToFullShadow);
}

void EndShadows::updateShadow(Shadow& shadow, bool isListAtEnd, float fingerHeight, float distanceToFullShadow) {
  if (!isListAtEnd) {
    fadeOutShadow(shadow);
    return;
  }
  if (!shadow.pullStart) {  // the list has just reached its end
    shadow.pullStart = fingerHeight;
    return;
  }

  const float pulledDistance = (fingerHeight - *shadow.pullStart) * shadow.pullDirection;
  if (pulledDistance <= 0) return;

  shadow.sprite->stopAllActions();
  shadow.sprite->setOpacity(static_cast<uint8_t>(255 * std::min(1.0f, pulledDistance / distanceToFullShadow)));
}

void EndShadows::fadeOut() {
  fadeOutShadow(top_);
  fadeOutShadow(bottom_);
}

void EndShadows::fadeOutShadow(Shadow& shadow) {
  constexpr float kOpacityPerSecond = 800;
  if (!shadow.pullStart) return;

  shadow.pullStart.reset();
  shadow.sprite->run(engine::act::fadeOut(static_cast<float>(shadow.sprite->opacity()) / kOpacityPerSecond));
}

void EndShadows::hide() {
  for (const Shadow* shadow : {&top_, &bottom_}) {
    if (!shadow->sprite) continue;
    shadow->sprite->stopAllActions();
    shadow->sprite->setOpacity(0);
  }
}

}  // namespace Halvorn
