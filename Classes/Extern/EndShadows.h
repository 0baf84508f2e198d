#pragma once

#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Shadows over the two ends of a vertical list. While a finger pulls the list past an end, the shadow there grows
// darker, to show that the list doesn't continue.
class EndShadows {
 public:
  // Adds both shadows to `parent`, over the upper and the lower edge of the list. They are invisible at first. Further
  // calls do nothing.
  void create(const engine::ScrollView& list, engine::Node& parent, int z);

  // Updates the shadows when a finger comes down on the list or moves.
  void update(const engine::ScrollView& list, const engine::Touch& touch);

  // Fades out the shadows when the finger is lifted.
  void fadeOut();

  // Hides the shadows at once.
  void hide();

 private:
  struct Shadow {
    const float pullDirection;  // of a finger that pulls the list past this end: 1 for up, -1 for down
    engine::Ref<engine::Sprite> sprite;
    bool isListAtEnd = false;
    float fingerStart = 0;  // height of the finger when the list reached this end
  };
  static void updateShadow(Shadow& shadow, bool isListAtEnd, float fingerHeight, float distanceToFullShadow);
  static void fadeOutShadow(Shadow& shadow);

  Shadow top_{.pullDirection = -1};
  Shadow bottom_{.pullDirection = 1};
};

}  // namespace Halvorn
