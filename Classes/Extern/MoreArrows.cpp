#include "Classes/Extern/MoreArrows.h"

#include <functional>

#include "engine/Actions.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

constexpr int kArrowTag = 2010;

struct Arrow {
  const char* picture;
  engine::Point position;
  engine::Point swing;  // distance by which the arrow moves to and fro
  float scale;
};

// `canScrollOn` returns whether the arrow should be visible.
void addArrow(engine::Node& parent, const Arrow& arrow, const std::function<bool()>& canScrollOn) {
  using namespace engine::act;
  constexpr int kAboveCells = 10;

  const auto sprite = engine::Sprite::create(arrow.picture);
  if (!sprite) return;
  sprite->setName("more");
  sprite->setScale(arrow.scale);
  sprite->setPosition(arrow.position);
  sprite->run(forever(sequence(moveBy(0.5f, arrow.swing), moveBy(0.5f, {-arrow.swing.x, -arrow.swing.y}))));

  const auto updateVisibility = [sprite = sprite.get(), canScrollOn] { sprite->setVisible(canScrollOn()); };
  updateVisibility();
  sprite->schedule("more", [updateVisibility](float) { updateVisibility(); }, {.interval = 0.1f});
  parent.addChild(sprite, kAboveCells, kArrowTag);
}

// `corner` is the arrow's distance from the bottom right corner of the view.
void addDownArrow(engine::ScrollView& view, engine::Point corner, float scale) {
  const Arrow arrow{.picture = "texture/kit/arrow_down.png",
                    .position = {view.size().width - corner.x, corner.y},
                    .swing = {0, -4},
                    .scale = scale};
  addArrow(view, arrow, [&view] {
    constexpr float kNegligible = 1;  // points
    return view.offset().y < view.maxOffset().y - kNegligible;
  });
}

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

void addMoreArrows(UIExt::CTableViewBaseLayer& list) {
  const bool isVertical = list.table().direction() == engine::Direction::Vertical;
  if (isVertical) {
    addDownArrow(list.table(), {14, 16}, 0.7f);
  } else {
    addSideArrows(list);
  }
}

void addMoreArrow(engine::ScrollView& text) {
  const bool hasArrow = text.childByTag(kArrowTag) != nullptr;
  if (!hasArrow) addDownArrow(text, {12, 14}, 0.45f);
}

}  // namespace Halvorn
