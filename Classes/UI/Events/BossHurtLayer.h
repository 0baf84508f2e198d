#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// Report of an attack on the world boss: the attacker's name and his damage. It disappears after two seconds.
class CBossHurtLayer : public CGameLayer {
 public:
  // Shows the attack and starts the animation.
  void updateValue(const std::string& name, int damage);

 private:
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfDamage{this, "m_pTtfDamage"};
};

}  // namespace Halvorn
