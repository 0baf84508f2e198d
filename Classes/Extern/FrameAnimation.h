#pragma once

#include <string>

#include "engine/SpriteFrame.h"

namespace Halvorn::UIExt {

// The pictures `first` to `last` of a sheet one after another, from a .plist and a .png of that name. Their own names
// come from a format that takes the number; those that the sheet lacks are left out. Without it, nothing is shown.
engine::Ref<engine::Animation> loadAnimation(const std::string& sheet, const std::string& format, int first, int last,
                                             float secondsPerFrame);

}  // namespace Halvorn::UIExt
