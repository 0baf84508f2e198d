#pragma once

#include "engine/Geometry.h"

// Colours of texts on a paper background, which most screens have. In layouts, they belong to the looks with the same
// names (see layout/looks.xml). Only the look "short" is called `lacking` here, because `short` is a keyword of C++.
namespace Halvorn::onPaper {

inline constexpr engine::Color ink{74, 44, 24};
inline constexpr engine::Color caption{110, 66, 32};
inline constexpr engine::Color value{140, 52, 20};
inline constexpr engine::Color good{24, 112, 44};     // green: a gain, or enough
inline constexpr engine::Color lacking{190, 26, 18};  // red: not enough

}  // namespace Halvorn::onPaper
