#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// Who has struck the world boss, and how hard; it goes after two seconds.
class CBossHurtLayer : public CGameLayer {
 public:
  void updateValue(const std::string& name, int damage);

 private:
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfDamage{this, "m_pTtfDamage"};
};

}  // namespace Halvorn
