#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "engine/Actions.h"

namespace Halvorn {

// A frame animation that loads its pictures only when it is first used. It can be used like any action.
class SharedAnimation {
 public:
  SharedAnimation() = default;
  explicit SharedAnimation(std::function<engine::act::ActionRef()> load) : load_(std::move(load)) {}

  operator const engine::act::ActionRef&() const {
    if (load_) {
      action_ = load_();
      load_ = nullptr;
    }
    return action_;
  }

 private:
  mutable std::function<engine::act::ActionRef()> load_;  // null after the first use
  mutable engine::act::ActionRef action_;
};

// The frame animations that several screens share. Any sprite can run them:
//
//   marker->run(engine::act::forever(ActionFactory::Instance->markerGlow));
class ActionFactory {
 public:
  static ActionFactory* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  // Creates all animations. Call this when the configuration tables are loaded. Further calls do nothing.
  void InitAllData();

  SharedAnimation markerGlow;    // for Marker::Glow
  SharedAnimation acupointStar;  // an open acupoint

  // Glow of a piece of equipment: for its first divine attribute, and for its second one. Screens use these glows for
  // other pictures, too.
  SharedAnimation divineGlow;
  SharedAnimation secondDivineGlow;

  // The wealth god's page: coins, the effect of a tap, and the light behind the god.
  SharedAnimation wealthGodCoins;
  SharedAnimation wealthGodTap;
  SharedAnimation wealthGodLight;

  // --- Nobody uses these yet

  std::array<SharedAnimation, 3> fieryAuras;  // fiery auras, by character class

  // Returns the animation of a skill effect type, or null if the type has no frame animation.
  engine::act::ActionRef GetSkillEffectAction(uint32_t type) const;

 private:
  void loadTexture();
  void loadSkillEffectAction();

  bool isLoaded_ = false;
  std::map<uint32_t, SharedAnimation> skillEffects_;  // animations by effect type
};

}  // namespace Halvorn
