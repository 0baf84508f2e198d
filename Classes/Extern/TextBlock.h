#pragma once

#include <string>
#include <vector>

#include "engine/ScrollView.h"

namespace Halvorn {

// A paragraph of a long text. It wraps if it is wider than the view.
struct Paragraph {
  std::string text;
  engine::Color color;
  float size = 20;
  const char* font = "Song";
};

// Writes paragraphs below each other into a scroll view, in place of its previous text. The view keeps its scroll
// position.
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::vector<Paragraph>& paragraphs);
// Writes a text of one paragraph into a scroll view, in place of its previous text.
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color);

}  // namespace Halvorn
