#include "Classes/Extern/MoreArrows.h"

#include "engine/Actions.h"
#include "engine/Sprite.h"

namespace Halvorn {

void addMoreArrows(UIExt::CTableViewBaseLayer& list) {
  constexpr float kInside = 8;
  constexpr int kAboveCells = 10;
  const engine::Size room = list.table().size();
  const auto add = [&](const char* name, const char* picture, float x, float way) {
    const auto arrow = engine::Sprite::create(picture);
    if (!arrow) return arrow;
    using namespace engine::act;
    arrow->setName(name);
    arrow->setScale(0.9f);
    arrow->setPosition(x, room.height / 2);
    arrow->run(forever(sequence(moveBy(0.5f, {way, 0}), moveBy(0.5f, {-way, 0}))));
    list.addChild(arrow, kAboveCells);
    return arrow;
  };
  const auto left = add("moreLeft", "texture/kit/arrow_left.png", kInside, -4);
  const auto right = add("moreRight", "texture/kit/arrow_right.png", room.width - kInside, 4);
  const auto show = [&list, left = left.get(), right = right.get()](float) {
    if (left) left->setVisible(list.isLeftArrowFlash());
    if (right) right->setVisible(list.isRightArrowFlash());
  };
  show(0);
  list.schedule("more", show, {.interval = 0.1f});
}

}  // namespace Halvorn
