#pragma once

#include <string>

#include "engine/Texture.h"

namespace Halvorn::UIExt {

// The pictures `first` to `last` of a sheet one after another. Their names come from a format that takes the number;
// those that the sheet lacks are left out.
engine::Ref<engine::Animation> makeAnimation(const engine::Sheet& sheet, const std::string& format, int first, int last,
                                             float secondsPerFrame);

// The same from a .plist and a .png of that name. Without them it shows nothing.
engine::Ref<engine::Animation> loadAnimation(const std::string& sheet, const std::string& format, int first, int last,
                                             float secondsPerFrame);
engine::Sheet loadSheet(const std::string& name);

}  // namespace Halvorn::UIExt
