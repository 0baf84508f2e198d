#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "Classes/UI/Battle/Fighter.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A fighter on the battlefield: an animated figure with its name, bars and numbers. When the fighter has fallen, a
// headstone replaces the figure.
class FighterNode : public engine::Node {
 public:
  FighterNode(FighterId who, const Fighter& fighter);

  // Returns the fighter as he was at the beginning of the battle.
  const Fighter& fighter() const { return fighter_; }

  // Returns the *overlay*, the node with everything above the fighter's head. It follows the fighter, but isn't his
  // child: the battlefield adds all overlays above all figures, so that the graphics card can draw all figures at once.
  const engine::Ref<engine::Node>& overlay() const { return overlay_; }

  // Returns whether the fighter attacks, or is on his way to or from a target.
  bool isAttacking() const { return isInAttackAnimation_ || !isAtHome(); }

  // Creates the picture of the fighter's projectile, such as an arrow, at the position of his hand. Returns null if he
  // has no projectile.
  engine::Ref<engine::Sprite> createProjectile() const;

  // --- Animations ---

  // Plays an animation of an attack, and returns its duration in seconds.
  float animate(const std::string& animation);
  // Ends the attack: the figure stands still again.
  void stand();
  void showPain();
  // Lets the fighter fall. Calls `onFallen` when he lies on the ground.
  void die(std::function<void()> onFallen);
  // Lets the fighter die without falling: his figure turns dark and no longer moves.
  void dieStanding();
  void removeHeadstone();

  // --- Bars, states and numbers ---

  void setLife(float fraction);
  void setEnergy(float fraction);  // shown only for the player's lead hero

  // Shows the icons of the fighter's states, and flames behind him if he has any state. Bit n of the mask stands for
  // icon n + 1.
  void showStates(uint32_t mask);
  void removeStates();

  // Shows a number near the fighter's head. Several numbers are stacked. `name` becomes the name of the number's node.
  void showNumber(const char* name, const engine::Ref<engine::Node>& number);
  void clearNumbers();

  // --- Called by the engine ---

  void onEnter() override;
  void setPosition(engine::Point position) override;
  void update(float dt) override;

 private:
  void createFigure();
  void createNameAndBars();
  engine::Ref<engine::ProgressBar> createBar(const char* picture, float y);
  void createStateIcons();
  void createNumbers();
  void createFlames();
  void showStateIcons(uint32_t mask);
  void becomeDead();
  void replaceFigureWithHeadstone();

  bool isLeadHero() const { return who_ == FighterId{Side::Left, 0}; }
  bool isAtHome() const { return position() == fighter_.home; }

  // Returns the horizontal direction in which the fighter looks: 1 to the right, -1 to the left.
  float forward() const { return who_.side == Side::Left ? 1.0f : -1.0f; }

  float offsetIntoScreen(float width) const;
  float nameOffsetDuringLeap() const;
  float numberOffset(float width) const;

  const FighterId who_;
  const Fighter fighter_;

  engine::Ref<engine::Skeleton> figure_;     // null after the fighter has fallen, or if the picture is missing
  engine::Ref<engine::Skeleton> headstone_;  // null while the fighter lives
  engine::Ref<engine::Sprite> flames_;

  const engine::Ref<engine::Node> overlay_ = engine::Node::create();
  engine::Ref<engine::Node> nameAndBars_;  // child of overlay_
  engine::Ref<engine::Node> stateIcons_;   // child of nameAndBars_
  engine::Ref<engine::Node> numbers_;      // child of overlay_
  engine::Ref<engine::ProgressBar> lifeBar_;
  engine::Ref<engine::ProgressBar> energyBar_;  // null unless this is the lead hero

  uint32_t shownStates_ = 0;  // bit n for icon n + 1
  bool isInAttackAnimation_ = false;
  bool isDead_ = false;
  bool wasResting_ = false;  // whether the fighter stood at home in the last frame
};

}  // namespace Halvorn
