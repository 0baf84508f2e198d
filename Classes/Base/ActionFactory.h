#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "engine/Actions.h"

namespace Halvorn {

// A frame animation that loads its pictures when it is first used. It converts to the action that sprites run.
class SharedAnimation {
 public:
  SharedAnimation() = default;
  explicit SharedAnimation(std::function<engine::act::ActionRef()> load) : load_(std::move(load)) {}

  operator const engine::act::ActionRef&() const {
    const auto load = std::exchange(load_, nullptr);
    if (load) action_ = load();
    return action_;
  }

 private:
  mutable std::function<engine::act::ActionRef()> load_;  // null once the pictures are loaded
  mutable engine::act::ActionRef action_;
};

// The frame animations that several screens use. Any sprite can run them:
//
//   marker->run(engine::act::forever(ActionFactory::Instance->equipStar));
class ActionFactory {
 public:
  static ActionFactory* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  // Prepares all animations. Call it when the configuration tables are loaded; further calls do nothing.
  void InitAllData();

  SharedAnimation equipStar;  // glow of a button behind which something is new or can be claimed
  SharedAnimation acupointStar;

  // Glow of a piece of equipment with a first and a second divine attribute.
  SharedAnimation equipGod;
  SharedAnimation equipGodStar;

  // Effects of the wealth god: coins, a tap, and the light around him.
  SharedAnimation manmonGold;
  SharedAnimation tapEffect;
  SharedAnimation lightEffect;

  std::array<SharedAnimation, 3> qiYan;  // fiery aura, by character class

  // Returns the animation of a skill effect type, or null if the type has no frame animation.
  engine::act::ActionRef GetSkillEffectAction(uint32_t type) const;

 private:
  void loadTexture();
  void loadSkillEffectAction();

  bool isLoaded_ = false;
  std::map<uint32_t, SharedAnimation> skillEffects_;  // by type
};

}  // namespace Halvorn
