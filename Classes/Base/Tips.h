#pragma once

#include <string>

#include "engine/Geometry.h"

namespace Halvorn {

// A floating line of text: why something was refused, or what just happened. Several in one burst stand above each
// other. Main thread; an empty text shows nothing.
void ShowSystemTips(const std::string& text);
void ShowSystemTips(const std::string& text, engine::Color color, int fontSize, bool background, bool outlined);

}  // namespace Halvorn
