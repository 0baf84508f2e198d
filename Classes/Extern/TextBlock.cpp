#include "Classes/Extern/TextBlock.h"

#include <algorithm>
#include <cmath>

#include "Classes/Extern/MoreArrows.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

using Labels = std::vector<engine::Ref<engine::Label>>;

constexpr float kGap = 6;  // points between paragraphs

Labels createLabels(const std::vector<Paragraph>& paragraphs, float width) {
  Labels labels;
  for (const Paragraph& paragraph : paragraphs) {
    const auto label = engine::Label::create(paragraph.text, paragraph.font, paragraph.size);
    label->setBox({width, 0});
    label->setColor(paragraph.color);
    label->setAnchor(0, 1);
    labels.push_back(label);
  }
  return labels;
}

// Additional space in a text, in points.
struct Spacing {
  float aboveText = 0;
  float belowParagraph = 0;  // space below each paragraph
};

// Returns the space that is necessary so that the lower edge of the window doesn't cut through a line of the text. The
// space moves the cut line down until it is completely below the edge. It is divided equally among the paragraphs that
// fit into the window. If none fits, all space is above the text.
Spacing spacingWithoutCutLine(const Labels& labels, float windowHeight) {
  size_t fittingCount = 0;  // number of paragraphs that fit
  float fittingHeight = 0;
  while (fittingCount < labels.size() && fittingHeight + labels[fittingCount]->size().height <= windowHeight) {
    fittingHeight += labels[fittingCount]->size().height + kGap;
    ++fittingCount;
  }

  const bool isParagraphCut = fittingCount < labels.size() && fittingHeight < windowHeight;
  if (!isParagraphCut) return {};

  const float visiblePartOfLine = std::fmod(windowHeight - fittingHeight, labels[fittingCount]->lineHeight());
  if (fittingCount == 0) return {.aboveText = visiblePartOfLine};
  return {.belowParagraph = visiblePartOfLine / static_cast<float>(fittingCount)};
}

float textHeight(const Labels& labels, const Spacing& spacing) {
  float height = 0;
  for (const auto& label : labels) {
    height += label->size().height + kGap;
  }
  const float additionalHeight = spacing.aboveText + spacing.belowParagraph * static_cast<float>(labels.size());
  return height + additionalHeight;
}

}  // namespace

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::vector<Paragraph>& paragraphs) {
  const engine::Size window = view->size();
  const Labels labels = createLabels(paragraphs, window.width);
  const Spacing spacing = spacingWithoutCutLine(labels, window.height);

  view->content()->removeAllChildren();
  view->resizeContentKeepingPlace({window.width, std::max(textHeight(labels, spacing), window.height)});

  float top = view->contentSize().height - spacing.aboveText;
  for (const auto& label : labels) {
    label->setPosition(0, top);
    top -= label->size().height + kGap + spacing.belowParagraph;
    view->content()->addChild(label);
  }
  addScrollArrow(*view);
}

void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color) {
  showLongText(view, {{.text = text, .color = color}});
}

}  // namespace Halvorn
