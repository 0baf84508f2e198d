/*
 * Puts swinging arrows on lists and long texts, and shows each arrow while a condition holds. The
 * public functions choose the arrows by the kind of view and its direction, and addArrow creates
 * them. The condition is asked repeatedly by a schedule on the arrow itself, so the views don't
 * have to report their scrolling. The conditions refer to the view or list that is the arrow's
 * parent.
 */
#include "Classes/Extern/MoreArrows.h"

#include <functional>

#include "engine/Actions.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

// addScrollArrow looks for this tag to find out whether a text has its arrow already.
// addScrollArrows doesn't look for it, so it should be called once for each list.
constexpr int kArrowTag = 2010;

struct Arrow {
  const char* picture;
  engine::Point position;
  engine::Point swing;  // distance of its repeated movement
  float scale;
};

// Adds an arrow that is visible while `canScrollFurther` returns true.
void addArrow(engine::Node& parent, const Arrow& arrow, const std::function<bool()>& canScrollFurther) {
  using namespace engine::act;
  constexpr int kAboveCells = 10;
  constexpr float kSwingSeconds = 0.5f;
  constexpr float kSecondsBetweenUpdates = 0.1f;

  const auto sprite = engine::Sprite::create(arrow.picture);
  if (!sprite) return;
  sprite->setName("more");  // tests find the arrow by this name
  sprite->setScale(arrow.scale);
  sprite->setPosition(arrow.position);
  // The way back is the exact opposite, so the arrow doesn't drift away over many rounds.
  const engine::Point swingBack{-arrow.swing.x, -arrow.swing.y};
  sprite->run(forever(sequence(moveBy(kSwingSeconds, arrow.swing), moveBy(kSwingSeconds, swingBack))));

  // The function belongs to the sprite's own schedule, so it holds a plain pointer. A counted
  // reference here could keep the sprite alive.
  const auto updateVisibility = [sprite = sprite.get(), canScrollFurther] { sprite->setVisible(canScrollFurther()); };
  // Sets the right state at once, instead of after the first interval.
  updateVisibility();
  sprite->schedule("updateVisibility", [updateVisibility](float) { updateVisibility(); },
                   {.interval = kSecondsBetweenUpdates});
  parent.addChild(sprite, kAboveCells, kArrowTag);
}

// Adds an arrow that points downwards, near the bottom right corner of the view.
void addDownArrow(engine::ScrollView& view, engine::Point distanceFromCorner, float scale) {
  const Arrow arrow{.picture = "texture/kit/arrow_down.png",
                    .position = {view.size().width - distanceFromCorner.x, distanceFromCorner.y},
                    .swing = {0, -4},
                    .scale = scale};
  addArrow(view, arrow, [&view] {
    constexpr float kNegligible = 1;  // points
    // The offset grows as the player scrolls down. With a maximum of 0, the arrow shows at -1.5
    // but not at -0.5, so a tiny remainder doesn't count as more text.
    return view.offset().y < view.maxOffset().y - kNegligible;
  });
}

// The arrows are children of the list, but their places come from the size of its table.
void addSideArrows(UIExt::CTableViewBaseLayer& list) {
  constexpr float kMargin = 8;
  constexpr float kScale = 0.9f;
  const engine::Size window = list.table().size();

  const Arrow left{.picture = "texture/kit/arrow_left.png",
                   .position = {kMargin, window.height / 2},
                   .swing = {-4, 0},
                   .scale = kScale};
  addArrow(list, left, [&list] { return list.isLeftArrowFlash(); });

  const Arrow right{.picture = "texture/kit/arrow_right.png",
                    .position = {window.width - kMargin, window.height / 2},
                    .swing = {4, 0},
                    .scale = kScale};
  addArrow(list, right, [&list] { return list.isRightArrowFlash(); });
}

}  // namespace

// The direction is read only here, so it must be set before this call.
void addScrollArrows(UIExt::CTableViewBaseLayer& list) {
  const bool isVertical = list.table().direction() == engine::Direction::Vertical;
  if (isVertical) {
    constexpr engine::Point kDistanceFromCorner{14, 16};
    constexpr float kScale = 0.7f;
    addDownArrow(list.table(), kDistanceFromCorner, kScale);
  } else {
    addSideArrows(list);
  }
}

void addScrollArrow(engine::ScrollView& text) {
  constexpr engine::Point kDistanceFromCorner{12, 14};
  constexpr float kScale = 0.45f;
  const bool hasArrow = text.childByTag(kArrowTag) != nullptr;
  if (!hasArrow) addDownArrow(text, kDistanceFromCorner, kScale);
}

}  // namespace Halvorn
