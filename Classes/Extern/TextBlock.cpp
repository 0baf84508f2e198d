#include "Classes/Extern/TextBlock.h"

#include <algorithm>
#include <cmath>

#include "Classes/Extern/MoreArrows.h"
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
  // When not all of it fits, the lower edge shows no half line: those above stand a little further apart.
  const float edge = view->size().height;
  size_t fitting = 0;
  float above = 0;
  while (fitting < labels.size() && above + labels[fitting]->size().height <= edge) {
    above += labels[fitting++]->size().height + kGap;
  }
  const bool cuts = fitting < labels.size() && above < edge;
  const float way = cuts ? std::fmod(edge - above, labels[fitting]->lineHeight()) : 0;
  const float further = fitting > 0 ? way / static_cast<float>(fitting) : 0;
  height += fitting > 0 ? further * static_cast<float>(labels.size()) : way;
  view->content()->removeAllChildren();
  view->resizeContent({width, std::max(height, edge)});
  float top = view->contentSize().height - (fitting > 0 ? 0 : way);
  for (const auto& label : labels) {
    label->setPosition(0, top);
    top -= label->size().height + kGap + further;
    view->content()->addChild(label);
  }
  addMoreArrow(*view);
}

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color) {
  showLongText(view, {{.text = text, .color = color}});
}

}  // namespace Halvorn
