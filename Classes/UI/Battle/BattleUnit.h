#pragma once

#include <array>

#include "Classes/UI/Battle/BattlePlayback.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"

namespace Halvorn {

// One fighter on the field, with all that hangs over its head. When it dies a headstone takes its place.
class BattleUnit : public engine::Node {
 public:
  BattleUnit(FighterId who, const Fighter& fighter, int stage);

  engine::Point home() const { return home_; }
  engine::Skeleton* figure() const { return figure_.get(); }

  float animate(const std::string& animation);
  void stand();
  void hurt();
  void die();
  void setLife(float fraction);
  void setRage(float fraction);  // the lead hero's
  void showStates(uint32_t mask);
  // Lets a number pop up over the head. Several in one moment stand above each other.
  void pop(const engine::Ref<engine::Node>& number);
  void clearNumbers();
  void removeHeadstone();

  static constexpr int kStates = 17;

 private:
  engine::Ref<engine::ProgressBar> makeBar(const char* picture, float y);

  const FighterId who_;
  const engine::Point home_;
  const float height_;
  engine::Ref<engine::Skeleton> figure_, headstone_;
  engine::Ref<engine::Node> overhead_, numbers_;  // what goes with the figure, and what pops up
  engine::Ref<engine::ProgressBar> life_, rage_;
  std::array<engine::Ref<engine::Sprite>, kStates> states_;
};

}  // namespace Halvorn
