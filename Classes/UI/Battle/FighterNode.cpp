#include "Classes/UI/Battle/FighterNode.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Core/Strings.h"
#include "Classes/Extern/HeroPictures.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

using namespace engine::act;

// The numbers above a head are children of a node with this scale.
constexpr float kNumbersScale = 1.25f;
// Scale of each number within this node. The number grows for a moment when it appears.
constexpr float kLargestScale = 1.3f;
constexpr float kNormalScale = 0.8f;

float screenWidth() { return engine::director().view().designSize().width; }

}  // namespace

FighterNode::FighterNode(FighterId who, const Fighter& fighter) : who_(who), fighter_(fighter) {
  setPosition(fighter.home);
  createFigure();
  createNameAndBars();
  createStateIcons();
  createNumbers();
}

// Creates the figure. A flash plays first, and the figure appears in the middle of it.
void FighterNode::createFigure() {
  const bool isMonster = fighter_.heroId == 0;
  figure_ = isMonster ? monsterFigure(fighter_.icon) : heroFigure(fighter_.icon, fighter_.reincarnation);
  if (figure_) {
    figure_->setMirrored(who_.side == Side::Right);
    figure_->setScale(kFigureScale);
    figure_->play("stand", true);
    figure_->setVisible(false);
    addChild(figure_, 1);
  }

  float secondsUntilShown = 0;
  const auto flash = engine::Skeleton::create("skeleton/born/sp_summon.json", "skeleton/born/sp_summon.atlas");
  if (flash) {
    flash->play("up");
    flash->onComplete([](engine::Skeleton& ended, const std::string&, int) { ended.removeFromParent(); });
    secondsUntilShown = flash->duration("up") / 2;
    addChild(flash, 2);
  }
  if (figure_) figure_->run(sequence(delay(secondsUntilShown), show()));
}

void FighterNode::createNameAndBars() {
  nameAndBars_ = engine::Node::create();
  nameAndBars_->setPosition(0, fighter_.height);
  overlay_->addChild(nameAndBars_);

  const std::string level = fighter_.level != 0 ? formatText("Lv.%d ", fighter_.level) : "";
  const auto name = engine::Label::create(level + fighter_.name, "Song Bold", 15);
  name->setColor(who_.side == Side::Left ? engine::Color{237, 237, 195} : engine::Color{247, 247, 204});
  name->setOutline({0, 0, 0}, 1);
  shrinkToWidth(name, fighter_.isCrowded ? 110 : 150);
  name->setPosition(offsetIntoScreen(name->size().width * name->scaleX()), 24);
  nameAndBars_->addChild(name);

  lifeBar_ = createBar("texture/picture/progress_tili_battle_1.png", 8);
  if (isLeadHero()) {
    energyBar_ = createBar("texture/picture/progress_yuanqi_1.png", -2);
    setEnergy(0);
  }
}

engine::Ref<engine::ProgressBar> FighterNode::createBar(const char* picture, float y) {
  const auto background = engine::Sprite::create("texture/picture/progress_bg_battle.png");
  const auto bar = engine::ProgressBar::create(picture);
  if (!background || !bar) return nullptr;

  const float x = offsetIntoScreen(background->size().width);
  background->setPosition(x, y);
  bar->setPosition(x, y);
  bar->setPercent(100);
  nameAndBars_->addChild(background);
  nameAndBars_->addChild(bar);
  return bar;
}

// Returns how far a name or bar of this width must move to the side, so that all of it is on the screen. This is 0
// unless the fighter stands at the edge of the screen.
float FighterNode::offsetIntoScreen(float width) const {
  constexpr float kMargin = 4;
  const float leftmostX = width / 2 + kMargin;
  const float rightmostX = screenWidth() - leftmostX;
  return std::clamp(fighter_.home.x, leftmostX, rightmostX) - fighter_.home.x;
}

// Creates the node for the icons, at the height of the fighter's legs. Above the heads of the upper row, the icons
// would cover the title of the page. At the feet of the middle row, they would cover the names of the lower row.
void FighterNode::createStateIcons() {
  constexpr float kIconsAboveFeet = 42;
  stateIcons_ = engine::Node::create();
  stateIcons_->setPosition(0, kIconsAboveFeet - fighter_.height);
  nameAndBars_->addChild(stateIcons_);
}

// Creates the node for the numbers, a little below the top of the fighter's head.
void FighterNode::createNumbers() {
  constexpr int kAboveNameAndBars = 8;  // z
  const float distanceBelowHead = fighter_.isCrowded ? 48 : 28;
  numbers_ = engine::Node::create();
  numbers_->setPosition(0, fighter_.height - distanceBelowHead);
  numbers_->setScale(kNumbersScale);
  overlay_->addChild(numbers_, kAboveNameAndBars);
}

// --- Position ---

void FighterNode::setPosition(engine::Point position) {
  Node::setPosition(position);
  overlay_->setPosition(position);
  if (flames_) flames_->setPosition(position);
}

void FighterNode::onEnter() {
  Node::onEnter();
  scheduleUpdate();
}

// Moves name and bars with the figure's head during a leap, but not up to the buttons of the page. If the head comes
// too close to these buttons, name and bars are hidden.
void FighterNode::update(float) {
  if (!figure_ || isDead_) return;

  // While the fighter stands at home, name and bars stay where the first of these frames has put them.
  const bool isResting = !isAttacking() && figure_->isVisible();
  const bool areInPlace = isResting && wasResting_;
  wasResting_ = isResting;
  if (areInPlace) return;

  // All heights are above the fighter's position. The bone "ground" rises with the figure.
  const float leapHeight = figure_->bonePosition("ground").y;
  const float headHeight = fighter_.height + leapHeight;
  const float greatestHeadHeight = kHighestHead - position().y;
  nameAndBars_->setPosition(offsetDuringLeap(), std::min(headHeight, greatestHeadHeight));

  // The heads of the upper row are at the greatest height even without a leap. Their names stay visible.
  constexpr float kLowLeap = 10;
  const bool hasRoom = leapHeight < kLowLeap || headHeight < greatestHeadHeight;
  nameAndBars_->setVisible(figure_->isVisible() && hasRoom);
  stateIcons_->setX(-nameAndBars_->x());  // the state icons stay above the feet
}

// Returns the horizontal distance between the fighter and his name and bars.
//
// In the first part of a leap, name and bars are in front of the fighter, so that they don't cover the names of his
// team. Near the target, they are behind him, so that they don't cover the target's name.
float FighterNode::offsetDuringLeap() const {
  // The offset is positive in front of the fighter. It first grows with the distance from his home. Later it shrinks,
  // until name and bars are behind him.
  constexpr float kFarthestBehind = -34;
  const float distanceFromHome = std::abs(position().x - fighter_.home.x);
  const float growingOffset = 0.5f * distanceFromHome;
  const float shrinkingOffset = std::max(65 - 0.62f * distanceFromHome, kFarthestBehind);
  return forward() * std::min(growingOffset, shrinkingOffset);
}

// --- Animations ---

engine::Ref<engine::Sprite> FighterNode::createProjectile() const {
  const auto picture = figure_ ? figure_->picture("shot") : nullptr;
  if (!picture) return nullptr;
  const auto projectile = engine::Sprite::create(picture);
  projectile->setPosition(position() + figure_->bonePosition("shot"));
  projectile->setFlippedX(figure_->isMirrored());
  return projectile;
}

float FighterNode::animate(const std::string& animation) {
  constexpr float kSecondsWithoutFigure = 0.5f;
  constexpr float kShortestSeconds = 0.1f;
  isInAttackAnimation_ = true;
  if (!figure_) return kSecondsWithoutFigure;
  figure_->play(animation);
  return std::max(figure_->duration(animation), kShortestSeconds);
}

void FighterNode::stand() {
  isInAttackAnimation_ = false;
  if (figure_) figure_->play("stand", true);
}

void FighterNode::showPain() {
  if (!figure_) return;
  figure_->play("hurt");
  figure_->onComplete([](engine::Skeleton& figure, const std::string& animation, int) {
    if (animation == "hurt") figure.play("stand", true);
  });
}

// Hides what only living fighters have: name, bars and states.
void FighterNode::becomeDead() {
  isDead_ = true;
  isInAttackAnimation_ = false;
  nameAndBars_->setVisible(false);
  removeStates();
}

void FighterNode::die(std::function<void()> onFallen) {
  becomeDead();
  if (!figure_) return;

  figure_->play("death");
  figure_->onComplete([this, onFallen = std::move(onFallen)](engine::Skeleton& figure, const std::string& animation,
                                                             int) {
    if (animation != "death") return;
    onFallen();
    figure.removeFromParent();
    figure_.reset();

    headstone_ = engine::Skeleton::create("skeleton/headstone/deathgrave.json", "skeleton/headstone/deathgrave.atlas");
    if (!headstone_) return;
    headstone_->setName("headstone");
    headstone_->play("stand", true);
    addChild(headstone_, 1);
  });
}

void FighterNode::dieStanding() {
  becomeDead();
  if (!figure_) return;
  figure_->setColor({64, 64, 64});
  figure_->setFrozen(true);
}

void FighterNode::removeHeadstone() {
  if (!headstone_) return;
  headstone_->play("clickon");  // animation of its disappearance
  headstone_->onComplete([](engine::Skeleton& ended, const std::string&, int) { ended.removeFromParent(); });
  headstone_.reset();
}

// --- Bars and states ---

void FighterNode::setLife(float fraction) {
  if (!lifeBar_) return;
  lifeBar_->stopAllActions();
  lifeBar_->run(progressTo(0.2f, fraction * 100));
}

void FighterNode::setEnergy(float fraction) {
  if (energyBar_) energyBar_->setPercent(fraction * 100);
}

void FighterNode::showStates(uint32_t mask) {
  if (mask == shownStates_ || isDead_) return;
  if (mask == 0) return removeStates();

  if (!flames_) createFlames();
  showStateIcons(mask);
  shownStates_ = mask;
}

void FighterNode::createFlames() {
  flames_ = engine::Sprite::create("texture/picture/pic_kuangbao_effect.png");
  if (!flames_) return;
  flames_->setAnchor(0.5f, 0);
  flames_->setPosition(position());
  flames_->run(forever(sequence(scaleTo(0.25f, 0.96f, 1.06f), scaleTo(0.3f, 1.03f, 0.97f))));

  constexpr int kBehindAllFighters = 0;
  parent()->addChild(flames_, kBehindAllFighters);
}

// Shows the icons in a row that begins behind the fighter and continues in front of him.
void FighterNode::showStateIcons(uint32_t mask) {
  constexpr int kIconCount = 17;
  const float scale = isLeadHero() ? 0.9f : 0.8f;
  const float distance = isLeadHero() ? 28 : 25;

  stateIcons_->removeAllChildren();
  float x = -34;  // positive values are in front of the fighter
  for (int i = 0; i < kIconCount; ++i) {
    const bool hasState = isBitSet(mask, i);
    if (!hasState) continue;
    const auto icon = engine::Sprite::create(formatText("texture/sf/sf_buff_%03d.png", i + 1));
    if (!icon) continue;

    icon->setScale(scale);
    icon->setX(forward() * x);
    stateIcons_->addChild(icon);
    x += distance;
  }
}

void FighterNode::removeStates() {
  if (flames_) flames_->removeFromParent();
  flames_.reset();
  stateIcons_->removeAllChildren();
  shownStates_ = 0;
}

// --- Numbers ---

void FighterNode::showNumber(const char* name, const engine::Ref<engine::Node>& number) {
  if (!number) return;
  constexpr float kLineHeight = 18;
  const auto numbersBelow = static_cast<float>(numbers_->children().size());
  number->setName(name);
  number->setPosition(offsetOfNumber(number->size().width) / kNumbersScale, kLineHeight * numbersBelow);
  number->setScale(kNormalScale);
  number->run(
      sequence(scaleTo(0.1f, kLargestScale), scaleTo(0.05f, kNormalScale), delay(0.35f), moveBy(0.2f, {0, 20})));
  numbers_->addChild(number);
}

// Returns the horizontal distance between the fighter's home and the middle of a number. `width` is the number's width
// before any scale.
//
// The number is behind the fighter's head, because an attacker stands in front of him. At the edge of the screen, there
// is no room behind him, so the number is in front. If other fighters are close on all sides, the number is on the
// fighter himself. In any case, the whole number is on the screen.
float FighterNode::offsetOfNumber(float width) const {
  constexpr float kHeadToNumber = 36;  // distance to the number's nearest edge
  constexpr float kRoomBehindHead = 100;
  const float halfWidth = width * kNumbersScale / 2;

  const float homeX = fighter_.home.x;
  const float distanceToEdge = who_.side == Side::Left ? homeX : screenWidth() - homeX;
  const bool isAtEdge = distanceToEdge < kRoomBehindHead;
  const float direction = isAtEdge ? forward() : -forward();
  const float distance = fighter_.isCrowded ? 0 : kHeadToNumber + halfWidth * kNormalScale;

  const float leftmostX = halfWidth * kLargestScale;
  const float rightmostX = std::max(leftmostX, screenWidth() - leftmostX);
  return std::clamp(homeX + direction * distance, leftmostX, rightmostX) - homeX;
}

void FighterNode::clearNumbers() { numbers_->removeAllChildren(); }

}  // namespace Halvorn
