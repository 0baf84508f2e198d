#include "Classes/Extern/MoreArrows.h"

#include <functional>

#include "engine/Actions.h"
#include "engine/Sprite.h"

namespace Halvorn {

namespace {

constexpr int kTag = 2010;

// Swings to and fro, and is seen while there is more.
void addArrow(engine::Node& holder, const char* picture, engine::Point at, engine::Point way, float scale,
              std::function<bool()> hasMore) {
  constexpr int kAboveCells = 10;
  const auto arrow = engine::Sprite::create(picture);
  if (!arrow) return;
  using namespace engine::act;
  arrow->setName("more");
  arrow->setScale(scale);
  arrow->setPosition(at);
  arrow->run(forever(sequence(moveBy(0.5f, way), moveBy(0.5f, {-way.x, -way.y}))));
  arrow->setVisible(hasMore());
  arrow->schedule("more", [arrow = arrow.get(), hasMore](float) { arrow->setVisible(hasMore()); }, {.interval = 0.1f});
  holder.addChild(arrow, kAboveCells, kTag);
}

// At the lower edge, on the right.
void addArrowBelow(engine::ScrollView& content, engine::Point inside, float scale) {
  addArrow(content, "texture/kit/arrow_down.png", {content.size().width - inside.x, inside.y}, {0, -4}, scale,
           [&content] { return content.offset().y < content.maxOffset().y - 1; });
}

}  // namespace

void addMoreArrows(UIExt::CTableViewBaseLayer& list) {
  constexpr float kInside = 8, kScale = 0.9f;
  if (list.table().direction() == engine::Direction::Vertical) return addArrowBelow(list.table(), {14, 16}, 0.7f);
  const engine::Size room = list.table().size();
  addArrow(list, "texture/kit/arrow_left.png", {kInside, room.height / 2}, {-4, 0}, kScale,
           [&list] { return list.isLeftArrowFlash(); });
  addArrow(list, "texture/kit/arrow_right.png", {room.width - kInside, room.height / 2}, {4, 0}, kScale,
           [&list] { return list.isRightArrowFlash(); });
}

void addMoreArrow(engine::ScrollView& text) {
  if (!text.childByTag(kTag)) addArrowBelow(text, {12, 14}, 0.45f);
}

}  // namespace Halvorn
