#include "Classes/Extern/TextBlock.h"

#include <algorithm>

#include "engine/Label.h"

namespace Halvorn {

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color) {
  const engine::Size window = view->size();
  const auto label = engine::Label::create(text, "Song", 20);
  label->setColor(color);
  label->setBox({window.width, 0});
  label->setAnchor(0, 1);
  const float height = std::max(label->size().height, window.height);
  label->setPosition(0, height);  // a short text stands at the top
  view->content()->removeAllChildren();
  view->setContentSize({window.width, height});
  view->content()->addChild(label);
  view->setOffset({0, view->minOffset().y});
}

}  // namespace Halvorn
