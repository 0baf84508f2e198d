#pragma once

#include <string>

#include "engine/SpriteFrame.h"

namespace Halvorn::UIExt {

// Loads a frame animation from a sprite sheet:
//
//   loadAnimation("texture/picture/new", "new_%02d.png", 1, 10, 0.05f)
//
// This reads the files texture/picture/new.plist and new.png. The animation shows the pictures new_01.png to new_10.png
// of this sheet. Pictures that the sheet lacks are left out, so the animation is empty if the sheet can't be read.
engine::Ref<engine::Animation> loadAnimation(const std::string& sheet, const std::string& nameFormat, int first,
                                             int last, float secondsPerFrame);

}  // namespace Halvorn::UIExt
