#include "Classes/Extern/TextBlock.h"

#include <algorithm>
#include <cmath>

#include "Classes/Extern/MoreArrows.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

using Labels = std::vector<engine::Ref<engine::Label>>;

constexpr float kGap = 6;  // points between paragraphs

Labels createLabels(const std::vector<TextLine>& lines, float width) {
  Labels labels;
  for (const TextLine& line : lines) {
    const auto label = engine::Label::create(line.text, line.font, line.size);
    label->setBox({width, 0});
    label->setColor(line.color);
    label->setAnchor(0, 1);
    labels.push_back(label);
  }
  return labels;
}

// Additional space in a long text.
struct Spacing {
  float aboveText = 0;
  float betweenParagraphs = 0;
};

// Returns the space with which the lower edge of the window doesn't cut through a line. The partly visible line moves
// down until it is hidden.
Spacing spacingWithoutCutLine(const Labels& labels, float windowHeight) {
  size_t visibleCount = 0;  // of paragraphs that are completely visible
  float visibleHeight = 0;
  while (visibleCount < labels.size() && visibleHeight + labels[visibleCount]->size().height <= windowHeight) {
    visibleHeight += labels[visibleCount]->size().height + kGap;
    ++visibleCount;
  }

  const bool isParagraphCut = visibleCount < labels.size() && visibleHeight < windowHeight;
  if (!isParagraphCut) return {};

  const float visiblePartOfLine = std::fmod(windowHeight - visibleHeight, labels[visibleCount]->lineHeight());
  if (visibleCount == 0) return {.aboveText = visiblePartOfLine};
  return {.betweenParagraphs = visiblePartOfLine / static_cast<float>(visibleCount)};
}

}  // namespace

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::vector<TextLine>& lines) {
  const engine::Size window = view->size();
  const Labels labels = createLabels(lines, window.width);
  const Spacing spacing = spacingWithoutCutLine(labels, window.height);

  float height = 0;
  for (const auto& label : labels) {
    height += label->size().height + kGap;
  }
  height += spacing.aboveText + spacing.betweenParagraphs * static_cast<float>(labels.size());

  view->content()->removeAllChildren();
  view->resizeContent({window.width, std::max(height, window.height)});

  float top = view->contentSize().height - spacing.aboveText;
  for (const auto& label : labels) {
    label->setPosition(0, top);
    top -= label->size().height + kGap + spacing.betweenParagraphs;
    view->content()->addChild(label);
  }
  addMoreArrow(*view);
}

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color) {
  showLongText(view, {{.text = text, .color = color}});
}

}  // namespace Halvorn
