#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/Geometry.h"

namespace Halvorn {

namespace Data {
class CHero;
}

// A floating line of text: why something was refused, or what just happened. Several in one burst stand above each
// other. Main thread; an empty text shows nothing.
void ShowSystemTips(const std::string& text);
void ShowSystemTips(const std::string& text, engine::Color color, int fontSize, bool background, bool outlined);

// A list that rises line by line, stays for a moment and goes: the rewards of something, say. A new list takes the
// place of one that still shows.
struct TipLine {
  static constexpr engine::Color Plain{}, Gain{0, 255, 0}, Loss{255, 0, 0};

  std::string text;
  engine::Color color = Plain;  // or that of a quality
  int fontSize = 30;
};
void ShowTipLines(const std::vector<TipLine>& lines);

// The text that names a property of a hero; 0 for one without a name.
uint32_t propertyText(size_t property);

// Lists what has changed in the hero's properties, and what there is to tell besides.
void ShowUpdateProp(const Data::CHero& hero, std::span<const float> before, const std::vector<TipLine>& besides = {});

// Whether a floating tip with the text in it was asked for in the last five seconds of the game.
bool wasTipShown(const std::string& text);

}  // namespace Halvorn
