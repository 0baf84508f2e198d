#pragma once

#include <string>
#include <vector>

#include "engine/ScrollView.h"

namespace Halvorn {

struct TextLine {
  std::string text;
  engine::Color color;
  float size = 20;
  const char* font = "Song";
};

// Writes lines below each other into a <scroll> of the layout, in place of what stood there. Long ones wrap; what is
// too long in all scrolls, and stays where it is when it is written anew.
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::vector<TextLine>& lines);
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color);

}  // namespace Halvorn
