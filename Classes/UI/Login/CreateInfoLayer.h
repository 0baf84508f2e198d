#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// The page on which a new player makes a role. It plays the showcase, which then puts the choice of the hero on it.
class CCreateInfoLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void onEnter() override;
};

}  // namespace Halvorn
