#pragma once

#include "engine/Geometry.h"

// Colours of texts on a paper background, which most screens have. Layouts use the same colours through the looks with
// these names in layout/looks.xml. Only `lacking` has another name there: "short".
namespace Halvorn::onPaper {

inline constexpr engine::Color ink{74, 44, 24};
inline constexpr engine::Color caption{110, 66, 32};
inline constexpr engine::Color value{140, 52, 20};
inline constexpr engine::Color good{24, 112, 44};
inline constexpr engine::Color lacking{190, 26, 18};

}  // namespace Halvorn::onPaper
