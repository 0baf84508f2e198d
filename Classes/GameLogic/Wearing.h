#pragma once

#include <algorithm>

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn::Data {

// The level from which heroes wear a piece: up to ten below its own.
inline int wearingLevel(const CEquip& piece) {
  constexpr int kLevelsAbove = 10;
  return std::max(1, piece.GetLevelLimit() - kLevelsAbove);
}

}  // namespace Halvorn::Data
