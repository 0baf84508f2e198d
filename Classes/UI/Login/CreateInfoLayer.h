#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Page on which a new player creates his role. It first plays the *showcase*, which is an animation of the heroes. Then
// it shows CreateInfoLayerNew, where the player chooses a hero and a name.
class CCreateInfoLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void onEnter() override;
};

}  // namespace Halvorn
