#include "Classes/Extern/TextBlock.h"

#include <algorithm>

#include "engine/Label.h"

namespace Halvorn {

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::vector<TextLine>& lines) {
  constexpr float kGap = 6;
  const float width = view->size().width;
  std::vector<engine::Ref<engine::Label>> labels;
  float height = 0;
  for (const TextLine& line : lines) {
    const auto label = engine::Label::create(line.text, line.font, line.size);
    label->setBox({width, 0});
    label->setColor(line.color);
    label->setAnchor(0, 1);
    height += label->size().height + kGap;
    labels.push_back(label);
  }
  view->content()->removeAllChildren();
  view->resizeContent({width, std::max(height, view->size().height)});
  float top = view->contentSize().height;
  for (const auto& label : labels) {
    label->setPosition(0, top);
    top -= label->size().height + kGap;
    view->content()->addChild(label);
  }
}

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color) {
  showLongText(view, {{.text = text, .color = color}});
}

}  // namespace Halvorn
