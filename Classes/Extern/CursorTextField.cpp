#include "Classes/Extern/CursorTextField.h"

#include <algorithm>
#include <cmath>

#include "engine/Utf8.h"

namespace Halvorn::UIExt {
namespace {

// Returns the estimated width of a character, in points.
float estimatedWidth(char32_t character) {
  const bool isCapital = character >= 'A' && character <= 'Z';
  if (isCapital) return 11;

  const bool isAscii = character < 128;
  return isAscii ? 8 : 16;
}

// Returns the estimated width of a text on a single line, in points.
float estimatedWidth(const std::string& text) {
  float width = 0;
  size_t position = 0;
  while (position < text.size()) {
    const char32_t character = engine::utf8::readCharacter(text, position);  // advances `position`
    width += estimatedWidth(character);
  }
  return width;
}

}  // namespace

engine::Ref<CCursorTextFieldTTF> CCursorTextFieldTTF::textFieldWithPlaceHolder(const std::string& placeholder,
                                                                               const std::string& font, float size) {
  auto field = engine::make<CCursorTextFieldTTF>();
  field->setFontName(font);
  field->setFontSize(size);
  field->setPlaceholder(placeholder);
  return field;
}

// --- Display ---

void CCursorTextFieldTTF::showInput() {
  const std::string& before = beforeCursor();
  const std::string& after = afterCursor();
  const bool isEmpty = before.empty() && after.empty();
  if (isEmpty && !isAttached()) {
    setText(placeholder());
    return;
  }

  // The player can't type more than the limit, but a text that the game has set may be longer. Then the part before the
  // cursor is cut, so that the whole text fits the limit.
  const size_t limit = static_cast<size_t>(std::max(0, byteLimit()));
  const size_t limitBeforeCursor = limit - std::min(after.size(), limit);
  const std::string_view shownBefore = engine::utf8::truncated(before, limitBeforeCursor);
  setText(masked(shownBefore) + (isCursorShown_ ? "|" : "") + masked(after));
}

// Returns the text, or an asterisk for each of its bytes if the field is masked.
std::string CCursorTextFieldTTF::masked(std::string_view text) const {
  return isMasked_ ? std::string(text.size(), '*') : std::string(text);
}

void CCursorTextFieldTTF::setMask(bool isMasked) {
  isMasked_ = isMasked;
  showInput();
}

void CCursorTextFieldTTF::setShowCursor(bool isShown) {
  isCursorShown_ = isShown;
  showInput();
}

void CCursorTextFieldTTF::onAttached() {
  schedule("blink", [this](float) { setShowCursor(!isCursorShown_); }, {.interval = 0.4f});
  setShowCursor(true);
  TextField::onAttached();
}

void CCursorTextFieldTTF::onDetached() {
  unschedule("blink");
  setShowCursor(false);
  TextField::onDetached();
}

// --- Cursor position ---

void CCursorTextFieldTTF::moveCursorToFraction(float fraction) {
  const auto characters = static_cast<float>(engine::utf8::characterCount(beforeCursor() + afterCursor()));
  moveCursorTo(static_cast<int>(characters * std::clamp(fraction, 0.0f, 1.0f)));
}

float CCursorTextFieldTTF::fractionBefore(engine::Point tap, const engine::Rect& firstLine,
                                          const engine::Rect& secondLine) const {
  constexpr float kEndOfText = 1;
  constexpr float kFirstLineWidth = 360;  // points of text on a full first line

  const bool isOnSecondLine = lines().size() > 1 && secondLine.contains(tap);
  if (!isOnSecondLine && !firstLine.contains(tap)) return kEndOfText;

  const float textWidth = estimatedWidth(beforeCursor() + afterCursor());
  if (textWidth <= 0) return kEndOfText;

  float widthBeforeTap = tap.x - x();
  if (isOnSecondLine) widthBeforeTap += kFirstLineWidth;  // the whole first line
  return std::clamp(widthBeforeTap / textWidth, 0.0f, 1.0f);
}

void CCursorTextFieldTTF::onTouchEnded(engine::Touch& touch) {
  constexpr float kMaxTapDistance = 20;  // points
  const engine::Point distance = touch.location - touch.start;
  const bool isTap = std::abs(distance.x) <= kMaxTapDistance && std::abs(distance.y) <= kMaxTapDistance;
  if (!isTap) return;

  if (engine::isTouched(*this, touch)) {
    attach();
  } else {
    detach();
  }
}

}  // namespace Halvorn::UIExt
