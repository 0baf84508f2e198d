#pragma once

#include <optional>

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
    // Direction in which a finger pulls the list past the shadow's end: 1 for up, -1 for down.
    const float pullDirection;
    engine::Ref<engine::Sprite> sprite;
    // Height of the finger when the list reached the shadow's end. Empty while no finger holds it there.
    std::optional<float> pullStart;
  };
  static void updateShadow(Shadow& shadow, bool isListAtEnd, float fingerHeight, float distanceToFullShadow);
  static void fadeOutShadow(Shadow& shadow);

  Shadow top_{.pullDirection = -1};
  Shadow bottom_{.pullDirection = 1};
};

}  // namespace Halvorn
