#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <utility>

#include "engine/Actions.h"

namespace Halvorn {

// A frame animation that reads its pictures when it is first shown.
class SharedAnimation {
 public:
  SharedAnimation() = default;
  explicit SharedAnimation(std::function<engine::act::ActionRef()> load) : load_(std::move(load)) {}
  operator const engine::act::ActionRef&() const {
    if (load_) action_ = std::exchange(load_, nullptr)();
    return action_;
  }

 private:
  mutable std::function<engine::act::ActionRef()> load_;
  mutable engine::act::ActionRef action_;
};

// The frame animations that several screens show. Any sprite can run them:
//
//   marker->run(engine::act::forever(ActionFactory::Instance->equipStar));
class ActionFactory {
 public:
  static ActionFactory* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  void InitAllData();  // once, when the configuration tables are there; later calls do nothing

  SharedAnimation equipStar;     // something is new or can be claimed
  SharedAnimation equipGod;      // the glow of divine equipment,
  SharedAnimation equipGodStar;  // and of a piece with a second divine property
  SharedAnimation acupointStar;
  SharedAnimation manmonGold, tapEffect, lightEffect;  // of the god of wealth
  std::array<SharedAnimation, 3> qiYan;                // a fiery aura, by role

  // That of a kind of skill effect, or none.
  engine::act::ActionRef GetSkillEffectAction(uint32_t type) const;

 private:
  void loadTexture();
  void loadSkillEffectAction();

  bool loaded_ = false;
  std::map<uint32_t, SharedAnimation> skillEffects_;
};

}  // namespace Halvorn
