#include "Classes/Extern/CursorTextField.h"

#include <algorithm>
#include <cmath>

#include "engine/Utf8.h"

namespace Halvorn::UIExt {

engine::Ref<CCursorTextFieldTTF> CCursorTextFieldTTF::textFieldWithPlaceHolder(const std::string& placeholder,
                                                                               const std::string& font, float size) {
  auto field = engine::make<CCursorTextFieldTTF>();
  field->setFontName(font);
  field->setFontSize(size);
  field->setPlaceholder(placeholder);
  return field;
}

// --- What shows ---

void CCursorTextFieldTTF::showInput() {
  const std::string &before = beforeCursor(), &after = afterCursor();
  if (before.empty() && after.empty() && !isAttached()) return setText(placeholder());
  // Only typing keeps to the limit; a text that the game puts in may be longer.
  const size_t limit = static_cast<size_t>(std::max(0, byteLimit()));
  const std::string_view fitting = engine::utf8::cut(before, limit - std::min(after.size(), limit));
  const auto shown = [this](std::string_view text) {
    return mask_ ? std::string(text.size(), '*') : std::string(text);
  };
  setText(shown(fitting) + (cursorShown_ ? "|" : "") + shown(after));
}

void CCursorTextFieldTTF::setMask(bool hidden) {
  mask_ = hidden;
  showInput();
}

void CCursorTextFieldTTF::showCursor(bool shown) {
  cursorShown_ = shown;
  showInput();
}

void CCursorTextFieldTTF::onAttached() {
  schedule("blink", [this](float) { showCursor(!cursorShown_); }, {.interval = 0.4f});
  showCursor(true);
  TextField::onAttached();
}

void CCursorTextFieldTTF::onDetached() {
  unschedule("blink");
  showCursor(false);
  TextField::onDetached();
}

// --- Where the cursor stands ---

void CCursorTextFieldTTF::UpdateInfoByTouch(float fraction) {
  const auto characters = static_cast<float>(engine::utf8::length(beforeCursor() + afterCursor()));
  splitAt(static_cast<int>(characters * std::clamp(fraction, 0.0f, 1.0f)));
}

float CCursorTextFieldTTF::GetCutPercent(engine::Point tap, const engine::Rect& firstLine,
                                         const engine::Rect& secondLine) const {
  constexpr float kLine = 360;  // what the first one holds
  const bool onSecond = lines().size() > 1 && secondLine.contains(tap);
  if (!onSecond && !firstLine.contains(tap)) return 1;
  const std::string text = beforeCursor() + afterCursor();
  float width = 0;
  for (size_t at = 0; at < text.size();) {
    const char32_t letter = engine::utf8::next(text, at);
    const bool capital = letter >= 'A' && letter <= 'Z';
    width += capital ? 11 : letter < 128 ? 8 : 16;
  }
  const float before = tap.x - x() + (onSecond ? kLine : 0);
  return width > 0 ? std::clamp(before / width, 0.0f, 1.0f) : 1;
}

void CCursorTextFieldTTF::onTouchEnded(engine::Touch& touch) {
  constexpr float kSlack = 20;
  const engine::Point way = touch.location - touch.start;
  if (std::abs(way.x) > kSlack || std::abs(way.y) > kSlack) return;
  engine::isTouched(*this, touch) ? attach() : detach();
}

}  // namespace Halvorn::UIExt
