#include "Classes/Extern/TextBlock.h"

#include <algorithm>
#include <cmath>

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
  // When not all of it fits, the lower edge shows no half line: the text that it would cut makes way.
  const float edge = view->size().height;
  float above = 0;
  const engine::Label* cut = nullptr;
  for (size_t i = 0; i < labels.size() && height > edge && !cut; ++i) {
    if (above < edge && above + labels[i]->size().height > edge) cut = labels[i].get();
    if (!cut) above += labels[i]->size().height + kGap;
  }
  const float way = cut ? std::fmod(edge - above, cut->lineHeight()) : 0;
  view->content()->removeAllChildren();
  view->resizeContent({width, std::max(height + way, edge)});
  float top = view->contentSize().height;
  for (const auto& label : labels) {
    if (label.get() == cut) top -= way;
    label->setPosition(0, top);
    top -= label->size().height + kGap;
    view->content()->addChild(label);
  }
}

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color) {
  showLongText(view, {{.text = text, .color = color}});
}

}  // namespace Halvorn
