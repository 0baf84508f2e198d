#pragma once

#include <algorithm>
#include <array>

#include "engine/Geometry.h"

// Colours that show the quality of a thing or hero, for names on a dark background such as that of tips. For names on
// paper, see nameColor in Things.h.
namespace Halvorn {

// Returns the colour for a thing's name. The quality of things is from 0 to 6.
inline engine::Color tipLineColor(int quality) {
  constexpr std::array<engine::Color, 7> kByQuality = {
      {{255, 255, 255}, {255, 255, 255}, {0, 255, 0}, {0, 255, 255}, {255, 0, 255}, {255, 127, 0}, {255, 127, 0}}};
  return kByQuality[static_cast<size_t>(std::clamp(quality, 0, 6))];
}

// Returns the colour for a hero's name. The quality of heroes is from 0 to 9.
inline engine::Color heroTipLineColor(int quality) {
  constexpr std::array<engine::Color, 10> kByQuality = {{{255, 255, 255},
                                                         {255, 255, 255},
                                                         {144, 238, 108},
                                                         {0, 255, 255},
                                                         {255, 0, 255},
                                                         {255, 0, 255},
                                                         {255, 127, 0},
                                                         {255, 127, 0},
                                                         {255, 0, 0},
                                                         {255, 0, 0}}};
  return kByQuality[static_cast<size_t>(std::clamp(quality, 0, 9))];
}

}  // namespace Halvorn
