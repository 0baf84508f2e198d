#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Page on which a new player creates his role. It first plays the showcase, which is an animation of the heroes, and
// then shows the choices (see CreateInfoLayerNew).
class CCreateInfoLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void onEnter() override;
};

}  // namespace Halvorn
