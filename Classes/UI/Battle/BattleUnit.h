#pragma once

#include <functional>

#include "Classes/UI/Battle/BattlePlayback.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"

namespace Halvorn {

// One fighter on the field. When it dies a headstone takes its place.
class BattleUnit : public engine::Node {
 public:
  BattleUnit(FighterId who, const Fighter& fighter);

  const Fighter& fighter() const { return fighter_; }  // as it came
  // What hangs over its head. The field has it above all figures: so the device draws them in one go, and then this.
  const engine::Ref<engine::Node>& above() const { return above_; }

  void onEnter() override;
  void setPosition(engine::Point position) override;
  void update(float dt) override;

  // Acts, or is on its way.
  bool isUpFront() const { return acts_ || !(position() == fighter_.home); }
  // What it throws at others, where it leaves its hand, and which way it looks; none for whoever throws nothing.
  engine::Ref<engine::Sprite> makeThrow() const;

  float animate(const std::string& animation);
  void stand();
  void hurt();
  void die(std::function<void()> fallen);  // which is called once it lies on the ground
  void wither();
  void setLife(float fraction);
  void setRage(float fraction);  // the lead hero's
  // Bit j for icon j + 1. Whoever has one stands in flames.
  void showStates(uint32_t mask);
  void calm();  // without any state
  // Lets a number pop up over the head. Several in one moment stand above each other.
  void pop(const char* name, const engine::Ref<engine::Node>& number);
  void clearNumbers();
  void removeHeadstone();

 private:
  void leaveTheLiving();
  float keptOnScreen(float width) const;
  engine::Ref<engine::ProgressBar> makeBar(const char* picture, float y);
  bool isLead() const { return who_ == FighterId{Side::Left, 0}; }

  const FighterId who_;
  const Fighter fighter_;
  engine::Ref<engine::Skeleton> figure_, headstone_;
  engine::Ref<engine::Sprite> flames_;
  const engine::Ref<engine::Node> above_ = engine::Node::create();
  engine::Ref<engine::Node> overhead_, states_, numbers_;  // what goes with the figure, and what pops up
  engine::Ref<engine::ProgressBar> life_, rage_;
  uint32_t shownStates_ = 0;
  bool acts_ = false, dead_ = false;
  bool rests_ = false;  // in its place, with all that hangs over its head
};

}  // namespace Halvorn
