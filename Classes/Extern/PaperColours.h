#pragma once

#include "engine/Geometry.h"

// Of texts on paper, as the looks of these names have them in looks.xml.
namespace Halvorn::onPaper {

inline constexpr engine::Color ink{74, 44, 24}, caption{110, 66, 32}, value{140, 52, 20}, good{24, 112, 44};
inline constexpr engine::Color lacking{190, 26, 18};  // "short"

}  // namespace Halvorn::onPaper
