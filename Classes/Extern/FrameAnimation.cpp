#include "Classes/Extern/FrameAnimation.h"

#include "Classes/Core/Format.h"

namespace Halvorn::UIExt {

engine::Ref<engine::Animation> makeAnimation(const engine::Sheet& sheet, const std::string& format, int first, int last,
                                             float secondsPerFrame) {
  auto animation = engine::make<engine::Animation>();
  animation->secondsPerUnit = secondsPerFrame;
  for (int i = first; i <= last; ++i) {
    const auto frame = sheet.find(formatText(format, i));
    if (frame != sheet.end()) animation->frames.push_back({frame->second});
  }
  return animation;
}

engine::Ref<engine::Animation> loadAnimation(const std::string& sheet, const std::string& format, int first, int last,
                                             float secondsPerFrame) {
  return makeAnimation(loadSheet(sheet), format, first, last, secondsPerFrame);
}

engine::Sheet loadSheet(const std::string& name) {
  return engine::loadSheet(name + ".plist", name + ".png").value_or(engine::Sheet());
}

}  // namespace Halvorn::UIExt
