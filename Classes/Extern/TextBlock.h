#pragma once

#include <string>
#include <vector>

#include "engine/ScrollView.h"

namespace Halvorn {

// A paragraph of a long text.
struct TextLine {
  std::string text;
  engine::Color color;
  float size = 20;
  const char* font = "Song";
};

// Writes paragraphs below each other into a scroll view, in place of its previous text. They wrap at the width of the
// view. If the view shows a text already, it keeps its scroll position.
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::vector<TextLine>& lines);
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color);

}  // namespace Halvorn
