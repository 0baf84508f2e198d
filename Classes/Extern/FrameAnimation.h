#pragma once

#include <string>

#include "engine/SpriteFrame.h"

namespace Halvorn::UIExt {

// Loads a frame animation from a sprite sheet, which consists of the files `sheet`.plist and `sheet`.png.
//
// The animation shows the pictures with the numbers `first` to `last`. `nameFormat` is a format that turns a number
// into the picture's name in the sheet. Pictures that the sheet lacks are left out, so the animation is empty if the
// sheet can't be read.
engine::Ref<engine::Animation> loadAnimation(const std::string& sheet, const std::string& nameFormat, int first,
                                             int last, float secondsPerFrame);

}  // namespace Halvorn::UIExt
