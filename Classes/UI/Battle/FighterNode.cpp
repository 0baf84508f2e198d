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

// Scale of the node that contains all numbers above a fighter's head.
constexpr float kNumbersScale = 1.25f;
// Scales of a single number, in addition to kNumbersScale. A number is larger for a moment when it appears.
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

// Creates the figure, and a flash that announces it. The figure appears in the middle of the flash.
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

// Creates the fighter's name, and his bars below it.
void FighterNode::createNameAndBars() {
  constexpr float kNameY = 24, kLifeBarY = 8, kEnergyBarY = -2;  // above the fighter's head
  constexpr engine::Color kLeftNameColor{237, 237, 195}, kRightNameColor{247, 247, 204};
  const float widestName = fighter_.isCrowded ? 110 : 150;

  nameAndBars_ = engine::Node::create();
  nameAndBars_->setPosition(0, fighter_.height);
  overlay_->addChild(nameAndBars_);

  const std::string level = fighter_.level != 0 ? formatText("Lv.%d ", fighter_.level) : "";
  const auto name = engine::Label::create(level + fighter_.name, "Song Bold", 15);
  name->setColor(who_.side == Side::Left ? kLeftNameColor : kRightNameColor);
  name->setOutline({0, 0, 0}, 1);
  shrinkToWidth(name, widestName);
  name->setPosition(offsetIntoScreen(name->size().width * name->scaleX()), kNameY);
  nameAndBars_->addChild(name);

  lifeBar_ = createBar("texture/picture/progress_tili_battle_1.png", kLifeBarY);
  if (isLeadHero()) {
    energyBar_ = createBar("texture/picture/progress_yuanqi_1.png", kEnergyBarY);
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

// Returns how far a name or bar of this width must move to the side, so that the whole of it is on the screen. Returns
// 0 unless the fighter stands at the edge of the screen.
float FighterNode::offsetIntoScreen(float width) const {
  constexpr float kMargin = 4;
  const float leftmostX = width / 2 + kMargin;
  const float rightmostX = screenWidth() - leftmostX;
  return std::clamp(fighter_.home.x, leftmostX, rightmostX) - fighter_.home.x;
}

// Creates the node for the icons of the states, at the height of the fighter's legs. Above the heads of the upper row,
// the icons would cover the title of the page. At the feet of the middle row, they would cover the names of the lower
// row.
void FighterNode::createStateIcons() {
  constexpr float kIconsAboveFeet = 42;
  stateIcons_ = engine::Node::create();
  stateIcons_->setPosition(0, kIconsAboveFeet - fighter_.height);
  nameAndBars_->addChild(stateIcons_);
}

// Creates the node for the numbers (damage, healing and gains), a little below the top of the fighter's head.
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

// Lets name and bars follow the figure's head during an attack. Hides them if the head leaps so high that they would
// cover the buttons of the page.
void FighterNode::update(float) {
  if (!figure_ || isDead_) return;

  // Once the fighter stands at home again, one more update puts name and bars back into their place.
  const bool isResting = !isAttacking() && figure_->isVisible();
  const bool areInPlace = isResting && wasResting_;
  wasResting_ = isResting;
  if (areInPlace) return;

  // These heights count from the fighter's position. The bone "ground" rises with the figure.
  const float leapHeight = figure_->bonePosition("ground").y;
  const float headHeight = fighter_.height + leapHeight;
  const float heightLimit = kHighestHead - position().y;
  nameAndBars_->setPosition(nameOffsetDuringLeap(), std::min(headHeight, heightLimit));

  // Fighters in the upper row reach the limit without a leap. Their names still stay visible.
  constexpr float kLowLeap = 10;
  const bool hasRoom = leapHeight < kLowLeap || headHeight < heightLimit;
  nameAndBars_->setVisible(figure_->isVisible() && hasRoom);

  // The icons of the states are children of nameAndBars_, but stay above the fighter's feet.
  stateIcons_->setX(-nameAndBars_->x());
}

// Returns the horizontal distance between the fighter and his name and bars.
//
// In the first part of a leap, name and bars are in front of the fighter, so that they don't cover the names of his
// team. Near the target, they are behind him, so that they don't cover the target's name.
float FighterNode::nameOffsetDuringLeap() const {
  // The distance in front of the fighter grows during the first 58 points of the leap. Then it shrinks, until name and
  // bars are 34 points behind him.
  constexpr float kFarthestBehind = -34;
  const float distanceFromHome = std::abs(position().x - fighter_.home.x);
  const float growingDistance = 0.5f * distanceFromHome;
  const float shrinkingDistance = std::max(65 - 0.62f * distanceFromHome, kFarthestBehind);
  return forward() * std::min(growingDistance, shrinkingDistance);
}

// --- Animations ---

engine::Ref<engine::Sprite> FighterNode::createProjectile() const {
  constexpr const char* kProjectile = "shot";  // names both its picture and the bone in the fighter's hand
  const auto picture = figure_ ? figure_->picture(kProjectile) : nullptr;
  if (!picture) return nullptr;
  const auto projectile = engine::Sprite::create(picture);
  projectile->setPosition(position() + figure_->bonePosition(kProjectile));
  projectile->setFlippedX(figure_->isMirrored());
  return projectile;
}

float FighterNode::animate(const std::string& animation) {
  constexpr float kSecondsWithoutFigure = 0.5f;
  constexpr float kShortestSeconds = 0.1f;  // an unknown animation would have 0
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

// Ends the fighter's attack, and hides what only living fighters have: name, bars and states.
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
  figure_->onComplete([this, onFallen = std::move(onFallen)](engine::Skeleton&, const std::string& animation, int) {
    if (animation != "death") return;
    onFallen();
    replaceFigureWithHeadstone();
  });
}

void FighterNode::replaceFigureWithHeadstone() {
  figure_->removeFromParent();
  figure_.reset();

  headstone_ = engine::Skeleton::create("skeleton/headstone/deathgrave.json", "skeleton/headstone/deathgrave.atlas");
  if (!headstone_) return;
  headstone_->setName("headstone");
  headstone_->play("stand", true);
  addChild(headstone_, 1);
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

// Creates the flames as a child of the battlefield, so that all fighters cover them.
void FighterNode::createFlames() {
  flames_ = engine::Sprite::create("texture/picture/pic_kuangbao_effect.png");
  if (!flames_) return;
  flames_->setAnchor(0.5f, 0);
  flames_->setPosition(position());
  flames_->run(forever(sequence(scaleTo(0.25f, 0.96f, 1.06f), scaleTo(0.3f, 1.03f, 0.97f))));

  constexpr int kBehindAllFighters = 0;
  parent()->addChild(flames_, kBehindAllFighters);
}

// Shows the icons of the fighter's states in a row that begins behind him and continues in front of him. The icons of
// the player's lead hero are a little larger.
void FighterNode::showStateIcons(uint32_t mask) {
  constexpr int kIconCount = 17;
  constexpr float kBeginningOfRow = -34;  // behind the fighter
  const float scale = isLeadHero() ? 0.9f : 0.8f;
  const float distanceBetweenIcons = isLeadHero() ? 28 : 25;

  stateIcons_->removeAllChildren();
  float x = kBeginningOfRow;
  for (int i = 0; i < kIconCount; ++i) {
    const bool hasState = isBitSet(mask, i);
    if (!hasState) continue;
    const auto icon = engine::Sprite::create(formatText("texture/sf/sf_buff_%03d.png", i + 1));
    if (!icon) continue;

    icon->setScale(scale);
    icon->setX(forward() * x);
    stateIcons_->addChild(icon);
    x += distanceBetweenIcons;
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
  const float x = numberOffset(number->size().width) / kNumbersScale;  // the parent node scales positions, too
  number->setName(name);
  number->setPosition(x, kLineHeight * numbersBelow);
  number->setScale(kNormalScale);

  // The number grows and shrinks quickly. After a moment, it rises a little.
  const auto grow = scaleTo(0.1f, kLargestScale);
  const auto shrink = scaleTo(0.05f, kNormalScale);
  const auto rise = moveBy(0.2f, {0, 20});
  number->run(sequence(grow, shrink, delay(0.35f), rise));
  numbers_->addChild(number);
}

// Returns the horizontal distance between the fighter's home and the middle of a number, so that the whole number is on
// the screen. `width` is the width of the number without any scale.
//
// Usually, the number is behind the fighter's head, because an attacker stands in front of him. Without room behind
// him, it is in front. In a crowded team, it is on the fighter himself.
float FighterNode::numberOffset(float width) const {
  constexpr float kHeadToNumber = 36;  // distance to the number's nearest edge
  constexpr float kRoomForNumber = 100;
  const float halfWidth = width * kNumbersScale / 2;

  const float homeX = fighter_.home.x;
  const float roomBehind = who_.side == Side::Left ? homeX : screenWidth() - homeX;
  const float direction = roomBehind < kRoomForNumber ? forward() : -forward();
  const float distance = fighter_.isCrowded ? 0 : kHeadToNumber + halfWidth * kNormalScale;
  const float numberX = homeX + direction * distance;

  // The number must be on the screen even while it is at its largest.
  const float leftmostX = halfWidth * kLargestScale;
  const float rightmostX = std::max(leftmostX, screenWidth() - leftmostX);
  return std::clamp(numberX, leftmostX, rightmostX) - homeX;
}

void FighterNode::clearNumbers() { numbers_->removeAllChildren(); }

}  // namespace Halvorn
