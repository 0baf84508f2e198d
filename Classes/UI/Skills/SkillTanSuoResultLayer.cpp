#include "Classes/UI/Skills/SkillTanSuoResultLayer.h"

#include <cmath>

#include "Classes/Extern/Things.h"
#include "engine/Actions.h"
#include "engine/Label.h"

namespace Halvorn {

void CSkillTanSuoResultLayer::Initialize(const GameNet::Drops& found) {
  constexpr float kWidth = 120, kStarWidth = 34;
  rays->run(engine::act::forever(engine::act::rotateBy(4, 360)));
  const auto middle = [](size_t count) { return (static_cast<float>(count) - 1) / 2; };
  int quality = 0;
  for (size_t i = 0; i < found.size(); ++i) {
    const Thing thing = Thing::fromRecord(found[i].kind, found[i].id, found[i].count, found[i].uid);
    const ThingLook look = lookOf(thing);
    const float x = (static_cast<float>(i) - middle(found.size())) * kWidth;
    const auto holder = engine::Node::create();
    holder->setPosition(x, 0);
    showThing(holder, thing);
    const auto name = engine::Label::create(look.name, "Song Bold", 20);
    name->setAnchor(0.5f, 0.5f);
    name->setPosition(x, -62);
    name->setOutline({30, 16, 8}, 2);
    finds->addChild(holder);
    finds->addChild(name);
    quality = look.quality;
  }
  // On a shallow arc.
  for (int i = 0; i < quality; ++i) {
    const float place = static_cast<float>(i) - middle(static_cast<size_t>(quality));
    const auto star = engine::Sprite::create("texture/pic/pic_tubiao_024.png");
    if (!star) return;
    star->setPosition(place * kStarWidth, -5 * std::floor(std::abs(place)));
    stars->addChild(star);
  }
}

}  // namespace Halvorn
