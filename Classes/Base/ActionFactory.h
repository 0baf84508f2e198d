#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "engine/Actions.h"

namespace Halvorn {

// The frame animations that several screens show. Any sprite can run them:
//
//   marker->run(engine::act::forever(ActionFactory::Instance->equipStar));
class ActionFactory {
 public:
  static ActionFactory* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  void InitAllData();  // once, when the configuration tables are there; later calls do nothing

  engine::act::ActionRef equipStar;     // something is new or can be claimed
  engine::act::ActionRef equipGod;      // the glow of divine equipment,
  engine::act::ActionRef equipGodStar;  // and of a piece with a second divine property
  engine::act::ActionRef acupointStar;
  engine::act::ActionRef manmonGold, tapEffect, lightEffect;  // of the god of wealth
  std::array<engine::act::ActionRef, 3> qiYan;                // a fiery aura, by role

  // That of a kind of skill effect, or none.
  engine::act::ActionRef GetSkillEffectAction(uint32_t type) const;

 private:
  void loadTexture();
  void loadSkillEffectAction();

  bool loaded_ = false;
  std::map<uint32_t, engine::act::ActionRef> skillEffects_;
};

}  // namespace Halvorn
