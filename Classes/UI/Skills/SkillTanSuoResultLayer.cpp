#include "Classes/UI/Skills/SkillTanSuoResultLayer.h"

#include <cmath>

#include "engine/Actions.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

// Returns the distance of an element from the middle of a row, counted in elements. Elements on the left have a
// negative distance.
float distanceFromMiddle(size_t index, size_t count) {
  const float middle = (static_cast<float>(count) - 1) / 2;
  return static_cast<float>(index) - middle;
}

}  // namespace

void CSkillTanSuoResultLayer::Initialize(const GameNet::Drops& rewards) {
  constexpr float kSecondsPerTurn = 4;
  constexpr float kRewardWidth = 120;
  rays->run(engine::act::forever(engine::act::rotateBy(kSecondsPerTurn, 360)));

  int starCount = 0;
  for (size_t i = 0; i < rewards.size(); ++i) {
    const auto& record = rewards[i];
    const Thing reward = Thing::fromRecord(record.kind, record.id, record.count, record.uid);
    addReward(reward, distanceFromMiddle(i, rewards.size()) * kRewardWidth);
    starCount = lookOf(reward).quality;  // the last reward decides
  }
  showStars(starCount);
}

// Adds the icon of a reward, and its name below the icon.
void CSkillTanSuoResultLayer::addReward(const Thing& reward, float x) {
  constexpr float kNameSize = 20, kNameY = -62, kOutlineWidth = 2;
  constexpr engine::Color kOutlineColor{30, 16, 8};
  const auto icon = engine::Node::create();
  icon->setPosition(x, 0);
  showThing(icon, reward);
  finds->addChild(icon);

  const auto name = engine::Label::create(lookOf(reward).name, "Song Bold", kNameSize);
  name->setAnchor(0.5f, 0.5f);
  name->setPosition(x, kNameY);
  name->setOutline(kOutlineColor, kOutlineWidth);
  finds->addChild(name);
}

// Shows a row of stars in the form of a shallow arc: the farther a star is from the middle, the lower it is.
void CSkillTanSuoResultLayer::showStars(int count) {
  constexpr float kStarWidth = 34;
  constexpr float kDropPerStar = 5;  // vertical distance between two neighbouring stars
  for (int i = 0; i < count; ++i) {
    const auto star = engine::Sprite::create("texture/pic/pic_tubiao_024.png");
    if (!star) return;
    const float distance = distanceFromMiddle(static_cast<size_t>(i), static_cast<size_t>(count));

    // An even number of stars has two in the middle, with the distances -0.5 and 0.5. They get the same height.
    const float starsFromMiddle = std::floor(std::abs(distance));
    star->setPosition(distance * kStarWidth, -kDropPerStar * starsFromMiddle);
    stars->addChild(star);
  }
}

}  // namespace Halvorn
