#include "Classes/UI/Skills/SkillTanSuoResultLayer.h"

#include <cmath>

#include "engine/Actions.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

// Returns the distance of an element from the middle of its row, counted in elements.
float distanceFromMiddle(size_t index, size_t count) {
  const float middle = (static_cast<float>(count) - 1) / 2;
  return static_cast<float>(index) - middle;
}

}  // namespace

void CSkillTanSuoResultLayer::Initialize(const GameNet::Drops& found) {
  constexpr float kFindWidth = 120;
  rays->run(engine::act::forever(engine::act::rotateBy(4, 360)));

  int qualityOfLastFind = 0;
  for (size_t i = 0; i < found.size(); ++i) {
    const Thing thing = Thing::fromRecord(found[i].kind, found[i].id, found[i].count, found[i].uid);
    showFind(thing, distanceFromMiddle(i, found.size()) * kFindWidth);
    qualityOfLastFind = lookOf(thing).quality;
  }
  showStars(qualityOfLastFind);
}

void CSkillTanSuoResultLayer::showFind(const Thing& thing, float x) {
  constexpr engine::Color kOutlineColor{30, 16, 8};
  const auto holder = engine::Node::create();
  holder->setPosition(x, 0);
  showThing(holder, thing);
  finds->addChild(holder);

  const auto name = engine::Label::create(lookOf(thing).name, "Song Bold", 20);
  name->setAnchor(0.5f, 0.5f);
  name->setPosition(x, -62);
  name->setOutline(kOutlineColor, 2);
  finds->addChild(name);
}

// Shows the stars on a shallow arc: the farther a star is from the middle, the lower it is.
void CSkillTanSuoResultLayer::showStars(int count) {
  constexpr float kStarWidth = 34;
  constexpr float kDropPerStar = 5;
  for (int i = 0; i < count; ++i) {
    const auto star = engine::Sprite::create("texture/pic/pic_tubiao_024.png");
    if (!star) return;
    const float distance = distanceFromMiddle(static_cast<size_t>(i), static_cast<size_t>(count));
    const float starsFromMiddle = std::floor(std::abs(distance));
    star->setPosition(distance * kStarWidth, -kDropPerStar * starsFromMiddle);
    stars->addChild(star);
  }
}

}  // namespace Halvorn
