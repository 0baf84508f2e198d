#pragma once

#include <string>

#include "engine/Label.h"

namespace Halvorn::UIExt {

// A label with an outline. setColor changes the colour of the text, and setBgColor that of the outline.
class CStrokeLabel : public engine::Label {
 public:
  static engine::Ref<CStrokeLabel> create(const std::string& text, const std::string& font, float size,
                                          engine::Color color, engine::Color outlineColor, float outlineWidth) {
    auto label = engine::make<CStrokeLabel>();
    label->setText(text);
    label->setFontName(font);
    label->setFontSize(size);
    label->setColor(color);
    label->setOutline(outlineColor, outlineWidth);
    return label;
  }

  void setBgColor(engine::Color color) { setOutline(color, outlineWidth()); }
};

}  // namespace Halvorn::UIExt
