/*
 * Builds a frame animation by looking up numbered pictures in a sprite sheet, from `first` up to
 * `last`.
 */
#include "Classes/Extern/FrameAnimation.h"

#include "Classes/Core/Format.h"

namespace Halvorn::UIExt {

engine::Ref<engine::Animation> loadAnimation(const std::string& sheet, const std::string& nameFormat, int first,
                                             int last, float secondsPerFrame) {
  const engine::Sheet frames = engine::loadSheet(sheet + ".plist", sheet + ".png").value_or(engine::Sheet());

  auto animation = engine::make<engine::Animation>();
  animation->secondsPerUnit = secondsPerFrame;
  for (int number = first; number <= last; ++number) {
    const auto frame = frames.find(formatText(nameFormat, number));
    // A missing picture leaves no gap: if 2 of 10 are missing, the animation has 8 frames.
    if (frame != frames.end()) animation->frames.push_back({frame->second});
  }
  return animation;
}

}  // namespace Halvorn::UIExt
