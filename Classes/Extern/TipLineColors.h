#pragma once

#include <algorithm>
#include <array>

#include "engine/Geometry.h"

namespace Halvorn {

// Of a thing of that quality where its name stands on dark ground, as in tips. On paper it has nameColor().
inline engine::Color tipLineColor(int quality) {
  constexpr std::array<engine::Color, 7> kByQuality = {
      {{255, 255, 255}, {255, 255, 255}, {0, 255, 0}, {0, 255, 255}, {255, 0, 255}, {255, 127, 0}, {255, 127, 0}}};
  return kByQuality[static_cast<size_t>(std::clamp(quality, 0, 6))];
}

// Of a hero's name there.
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
