#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/Geometry.h"

// Tips: short texts that appear above all screens and disappear by themselves. Main thread only.
namespace Halvorn {

namespace Data {
class CHero;
}

// --- Floating tips ---

// Shows a line of text that rises and fades, for example the reason why a request was refused. If several tips are
// requested at once, they appear one after another, and none covers another one. An empty text shows nothing.
void ShowSystemTips(const std::string& text);
void ShowSystemTips(const std::string& text, engine::Color color, int fontSize, bool hasBackground, bool isOutlined);

// Returns whether a floating tip that contains `text` was requested in the last five seconds. Only tests use this.
bool wasTipShown(const std::string& text);

// --- Lists of lines ---

// One line of ShowTipLines.
struct TipLine {
  static constexpr engine::Color Plain{}, Gain{0, 255, 0}, Loss{255, 0, 0};

  std::string text;
  // One of the colours above, or that of an item's quality.
  engine::Color color = Plain;
  int fontSize = 30;
};

// Shows a list of lines, such as the rewards of a battle. The lines appear one by one, stay for a moment, and disappear
// together. A new list replaces one that is still visible.
void ShowTipLines(const std::vector<TipLine>& lines);

// --- Properties of heroes (PropertyTips.cpp) ---

// Shows a list of the changes in a hero's properties, followed by `furtherLines`. `before` contains the former values
// of all properties.
void ShowUpdateProp(const Data::CHero& hero, std::span<const float> before,
                    const std::vector<TipLine>& furtherLines = {});

// Returns the id of the text that names a property of a hero, or 0 if the property has no name.
uint32_t propertyText(size_t property);

}  // namespace Halvorn
