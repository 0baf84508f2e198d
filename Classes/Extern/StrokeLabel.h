#pragma once

#include <string>

#include "engine/Label.h"

namespace Halvorn::UIExt {

// A text that comes with a contour, which keeps its colour whatever setColor says.
class CStrokeLabel : public engine::Label {
 public:
  static engine::Ref<CStrokeLabel> create(const std::string& text, const std::string& font, float size,
                                          engine::Color color, engine::Color contour, float width) {
    auto label = engine::make<CStrokeLabel>();
    label->setText(text);
    label->setFontName(font);
    label->setFontSize(size);
    label->setColor(color);
    label->setOutline(contour, width);
    return label;
  }
  void setBgColor(engine::Color color) { setOutline(color, outlineWidth()); }
};

}  // namespace Halvorn::UIExt
