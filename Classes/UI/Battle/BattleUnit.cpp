/*
 * Draws one fighter on the battlefield and plays what happens to him. The body is a skeleton
 * inside the unit, while name, bars, states and numbers hang on a second node, above_, and the
 * flames on the unit's parent; setPosition moves all three together. Every frame, update places
 * the name and bars by the figure's current leap. Death, by die or wither, is final: it hides the
 * bars, clears the states and stops both update and new states. Missing pictures or skeletons
 * leave null members, which the methods check.
 */
#include "Classes/UI/Battle/BattleUnit.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Strings.h"
#include "Classes/Extern/HeroPictures.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

using namespace engine::act;

// The scale of the node that holds the numbers. Whoever places a number in it must multiply widths
// and divide offsets by this, as pop does.
constexpr float kNumberSize = 1.25f;

engine::Ref<engine::Skeleton> makeFigure(const Fighter& fighter) {
  return fighter.heroId == 0 ? monsterFigure(fighter.icon) : heroFigure(fighter.icon, fighter.reincarnation);
}

}  // namespace

BattleUnit::BattleUnit(FighterId who, const Fighter& fighter) : who_(who), fighter_(fighter) {
  setPosition(fighter.home);
  figure_ = makeFigure(fighter);
  if (figure_) {
    figure_->setMirrored(who.side == Side::Right);
    figure_->setScale(kFigureSize);
    figure_->play("stand", true);
    // The figure stays hidden until the flash is half over. Without a flash the delay is 0 and it
    // appears at once.
    figure_->setVisible(false);
    addChild(figure_, 1);
  }
  // It comes out of a flash of light.
  const auto flash = engine::Skeleton::create("skeleton/born/sp_summon.json", "skeleton/born/sp_summon.atlas");
  float half = 0;
  if (flash) {
    flash->play("up");
    flash->onComplete([](engine::Skeleton& done, const std::string&, int) { done.removeFromParent(); });
    half = flash->duration("up") / 2;
    addChild(flash, 2);
  }
  if (figure_) figure_->run(sequence(delay(half), show()));

  overhead_ = engine::Node::create();
  overhead_->setPosition(0, fighter_.height);
  above_->addChild(overhead_);
  const bool left = who.side == Side::Left;
  // Level 0 means that the level is unknown, so only the name is shown.
  const std::string level = fighter.level ? formatText("Lv.%d ", fighter.level) : "";
  const auto name = engine::Label::create(level + fighter.name, "Song Bold", 15);
  name->setColor(left ? engine::Color{237, 237, 195} : engine::Color{247, 247, 204});
  name->setOutline({0, 0, 0}, 1);
  shrinkToWidth(name, fighter.isCrowded ? 110 : 150);
  // The width is taken after shrinking, as the scaled size is what must fit on the screen.
  name->setPosition(keptOnScreen(name->size().width * name->scaleX()), 24);
  overhead_->addChild(name);
  life_ = makeBar("texture/picture/progress_tili_battle_1.png", 8);
  // Only the lead has this bar; for others rage_ stays null and setRage does nothing. A new bar is
  // full, hence the reset to 0.
  if (isLead()) {
    rage_ = makeBar("texture/picture/progress_yuanqi_1.png", -2);
    setRage(0);
  }
  // Behind its legs: over the heads of the upper row they would cover the title, and at the feet of the middle one the
  // names of the lower row lie.
  states_ = engine::Node::create();
  // overhead_ lies at the figure's height, so the height cancels out and the states end up 42
  // above the feet, however tall the fighter is.
  states_->setPosition(0, 42 - fighter_.height);
  overhead_->addChild(states_);
  numbers_ = engine::Node::create();
  numbers_->setPosition(0, fighter_.height - (fighter_.isCrowded ? 48 : 28));
  numbers_->setScale(kNumberSize);
  above_->addChild(numbers_, 8);
}

// How far from the middle something so wide hangs: whoever stands at the edge keeps the whole of it on the screen.
float BattleUnit::keptOnScreen(float width) const {
  const float room = width / 2 + 4, screen = engine::director().view().design().width;
  // Returns an offset from the home position, 0 if there is room. With a screen 500 wide,
  // something 100 wide needs 54 on each side, so a fighter at x = 40 gets 14. The width plus 8
  // must not exceed the screen, or the bounds of the clamp cross.
  return std::clamp(fighter_.home.x, room, screen - room) - fighter_.home.x;
}

// Needs overhead_ to exist. The bar is added after its ground so that it is drawn over it.
engine::Ref<engine::ProgressBar> BattleUnit::makeBar(const char* picture, float y) {
  const auto ground = engine::Sprite::create("texture/picture/progress_bg_battle.png");
  const auto bar = engine::ProgressBar::create(picture);
  if (!ground || !bar) return nullptr;
  const float x = keptOnScreen(ground->size().width);
  ground->setPosition(x, y);
  bar->setPosition(x, y);
  bar->setPercent(100);
  overhead_->addChild(ground);
  overhead_->addChild(bar);
  return bar;
}

void BattleUnit::setPosition(engine::Point position) {
  Node::setPosition(position);
  // above_ and flames_ aren't children of this node, so they would stay behind if they weren't
  // moved here.
  above_->setPosition(position);
  if (flames_) flames_->setPosition(position);
}

void BattleUnit::onEnter() {
  Node::onEnter();
  scheduleUpdate();
}

// Name and bars keep over the head, however high the figure leaps, but below the buttons of the page: where there is no
// room for them, they are gone for the moment.
void BattleUnit::update(float) {
  constexpr float kLeap = 10;
  if (!figure_ || dead_) return;
  // The work is skipped only if the unit rested in the last frame as well. The first frame of rest
  // still runs and puts the bars back in their final place.
  const bool rested = std::exchange(rests_, !isUpFront() && figure_->isVisible());
  if (rested && rests_) return;  // nothing has moved
  const float leap = figure_->bonePosition("ground").y, head = fighter_.height + leap,
              room = kHighestHead - position().y;
  // In the middle of the field they keep clear of the friends' behind, and beside a target of the target's own.
  const float way = std::abs(position().x - fighter_.home.x);
  // The offset first grows with the distance from home, then shrinks and turns negative: 0 at
  // home, 27.8 at 60, about -13.7 at 127, and -34 from about 160 on.
  const float ahead = std::max(std::min(0.5f * way, 65 - 0.62f * way), -34.0f);
  overhead_->setPosition(who_.side == Side::Left ? ahead : -ahead, std::min(head, room));
  // A standing fighter keeps his bars even where they had to be lowered to fit; only during a leap
  // of 10 or more does a lack of room hide them.
  overhead_->setVisible(figure_->isVisible() && (leap < kLeap || head < room));
  states_->setX(-overhead_->x());  // they stay at its feet
}

engine::Ref<engine::Sprite> BattleUnit::makeThrow() const {
  const auto picture = figure_ ? figure_->picture("shot") : nullptr;
  if (!picture) return nullptr;
  const auto thrown = engine::Sprite::create(picture);
  // The position is in the coordinates of the unit's parent, so the sprite belongs there and not
  // inside the unit. The caller has to add it.
  thrown->setPosition(position() + figure_->bonePosition("shot"));
  thrown->setFlippedX(figure_->isMirrored());
  return thrown;
}

// Returns the seconds that the caller should allow for the animation. It is never 0: a missing
// figure gives 0.5, and a very short animation 0.1. The unit counts as acting until stand or its
// death.
float BattleUnit::animate(const std::string& animation) {
  acts_ = true;
  if (!figure_) return 0.5f;
  figure_->play(animation);
  return std::max(figure_->duration(animation), 0.1f);
}

void BattleUnit::stand() {
  acts_ = false;
  if (figure_) figure_->play("stand", true);
}

void BattleUnit::hurt() {
  if (!figure_) return;
  figure_->play("hurt");
  figure_->onComplete([](engine::Skeleton& figure, const std::string& animation, int) {
    // The name is checked so that the end of another animation, started in the meantime, doesn't
    // put the figure back to standing.
    if (animation == "hurt") figure.play("stand", true);
  });
}

// The dead have neither bars nor states.
void BattleUnit::leaveTheLiving() {
  // With this set, update no longer touches the bars, so they stay hidden.
  dead_ = true;
  acts_ = false;
  overhead_->setVisible(false);
  calm();
}

void BattleUnit::die(std::function<void()> fallen) {
  leaveTheLiving();
  if (!figure_) return;
  figure_->play("death");
  figure_->onComplete([this, fallen = std::move(fallen)](engine::Skeleton& figure, const std::string& animation, int) {
    if (animation != "death") return;
    // The caller hears of the fall when the death animation has ended, before the headstone takes
    // the figure's place.
    fallen();
    figure.removeFromParent();
    figure_.reset();
    headstone_ = engine::Skeleton::create("skeleton/headstone/deathgrave.json", "skeleton/headstone/deathgrave.atlas");
    if (!headstone_) return;
    headstone_->setName("headstone");
    headstone_->play("stand", true);
    addChild(headstone_, 1);
  });
}

// A death without a fall or headstone: the figure stays, darkened and frozen in its present pose.
void BattleUnit::wither() {
  leaveTheLiving();
  if (!figure_) return;
  figure_->setColor({64, 64, 64});
  figure_->setFrozen(true);
}

void BattleUnit::removeHeadstone() {
  if (!headstone_) return;
  headstone_->play("clickon");
  headstone_->onComplete([](engine::Skeleton& stone, const std::string&, int) { stone.removeFromParent(); });
  // Forgotten at once, while the parent keeps the stone until its last animation ends. A second
  // call therefore does nothing.
  headstone_.reset();
}

void BattleUnit::setLife(float fraction) {
  if (!life_) return;
  // A second hit within 0.2 seconds would otherwise leave two actions pulling at the bar. The new
  // one starts from wherever the bar is now.
  life_->stopAllActions();
  life_->run(progressTo(0.2f, fraction * 100));
}
void BattleUnit::setRage(float fraction) {
  if (rage_) rage_->setPercent(fraction * 100);
}

void BattleUnit::showStates(uint32_t mask) {
  // An unchanged mask keeps the pictures that are there instead of building them anew.
  if (mask == shownStates_ || dead_) return;
  if (mask == 0) return calm();
  if (!flames_) {
    flames_ = engine::Sprite::create("texture/picture/pic_kuangbao_effect.png");
    if (flames_) {
      flames_->setAnchor(0.5f, 0);
      flames_->setPosition(position());
      flames_->run(forever(sequence(scaleTo(0.25f, 0.96f, 1.06f), scaleTo(0.3f, 1.03f, 0.97f))));
      // The unit must already have a parent when its first state is shown. One flame serves all
      // states and lasts until calm.
      parent()->addChild(flames_, 0);  // behind everybody
    }
  }
  shownStates_ = mask;
  states_->removeAllChildren();
  constexpr int kStates = 17;
  const float direction = who_.side == Side::Left ? 1 : -1;
  const float step = isLead() ? 28 : 25;
  float x = -34;
  for (int i = 0; i < kStates; ++i) {
    // Bit i stands for picture i + 1: a mask of 5 has bits 0 and 2 and shows pictures 001 and 003.
    const auto state =
        mask >> i & 1 ? engine::Sprite::create(formatText("texture/sf/sf_buff_%03d.png", i + 1)) : nullptr;
    if (!state) continue;
    state->setScale(isLead() ? 0.9f : 0.8f);
    state->setX(direction * x);
    states_->addChild(state);
    // Reached only for a picture that was really added, so missing ones leave no gap. The row is
    // mirrored for the right side: a partner's states start at -34 and -9 on the left, at 34 and 9
    // on the right.
    x += step;
  }
}

void BattleUnit::calm() {
  if (flames_) flames_->removeFromParent();
  flames_.reset();
  states_->removeAllChildren();
  // Without this, showing the same mask again would count as unchanged and bring nothing back.
  shownStates_ = 0;
}

void BattleUnit::pop(const char* name, const engine::Ref<engine::Node>& number) {
  if (!number) return;
  constexpr float kLargest = 1.3f, kRest = 0.8f, kHead = 36, kRoom = 100;
  const float screen = engine::director().view().design().width, half = number->size().width * kNumberSize / 2;
  // Behind the head, where no attacker stands; in front where the screen ends behind it; on it where friends are all
  // around. All of it can be read.
  const bool left = who_.side == Side::Left, tight = (left ? fighter_.home.x : screen - fighter_.home.x) < kRoom;
  const float beside = fighter_.isCrowded ? 0 : kHead + half * kRest;
  // With room behind him, a left fighter gets the number on his left and a right one on his right;
  // where it is tight, both signs flip.
  const float wanted = fighter_.home.x + (left == tight ? beside : -beside);
  // The bounds use the largest size of the animation, so the number stays on the screen even at
  // its peak. The inner maximum keeps them in order if the number is wider than the screen.
  const float x = std::clamp(wanted, half * kLargest, std::max(half * kLargest, screen - half * kLargest));
  number->setName(name);
  // The offset is divided because the parent node scales it up again. Each number already there
  // raises the new one by 18, so several blows don't cover each other.
  number->setPosition((x - fighter_.home.x) / kNumberSize, 18 * static_cast<float>(numbers_->children().size()));
  number->setScale(kRest);
  // The number grows, settles, waits and rises within 0.7 seconds, but doesn't remove itself.
  number->run(sequence(scaleTo(0.1f, kLargest), scaleTo(0.05f, kRest), delay(0.35f), moveBy(0.2f, {0, 20})));
  numbers_->addChild(number);
}
// Also restarts the stacking, since pop counts the numbers still present.
void BattleUnit::clearNumbers() { numbers_->removeAllChildren(); }

}  // namespace Halvorn
