#pragma once

#include <string>
#include <string_view>

#include "engine/TextInput.h"
#include "engine/Utf8.h"

namespace Halvorn::UIExt {

// A text field with a blinking cursor, which can be at any place in the text. The cursor is visible while the field is
// attached to the keyboard.
//
// Screens use the field through CTextFieldTTFLayer, which handles the taps. A field alone handles them itself, if it is
// registered with the touch dispatcher: a tap on the field opens the keyboard, and a tap elsewhere closes it.
class CCursorTextFieldTTF : public engine::TextField {
 public:
  static engine::Ref<CCursorTextFieldTTF> textFieldWithPlaceHolder(const std::string& placeholder,
                                                                   const std::string& font, float size);

  // Sets whether the field shows asterisks instead of the text, as for a password.
  void setMask(bool isMasked);

  // Shows or hides the cursor. An attached field calls this function regularly, so that its cursor blinks.
  void setShowCursor(bool isShown);

  // Moves the cursor behind this fraction of the text's characters: 0 is the beginning of the text, and 1 the end.
  void moveCursorToFraction(float fraction);

  // Returns the fraction of the text that lies before a tap, for moveCursorToFraction. The result is an estimate from
  // the usual widths of characters. For a tap outside both lines, returns 1, the end of the text.
  //
  // `firstLine` and `secondLine` are the boxes of the field's lines, in the same coordinates as the tap. The second box
  // is ignored while the text has only one line.
  float fractionBefore(engine::Point tap, const engine::Rect& firstLine, const engine::Rect& secondLine) const;

  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

  // --- Nobody calls these yet; they are kept for code that builds on the client ---

  void UpdateInfoByTouch(float fraction) { moveCursorToFraction(fraction); }
  float GetCutPercent(engine::Point tap, const engine::Rect& firstLine, const engine::Rect& secondLine) const {
    return fractionBefore(tap, firstLine, secondLine);
  }
  // Returns the field's box relative to its anchor.
  engine::Rect getRect() const { return {{-anchor().x * size().width, -anchor().y * size().height}, size()}; }
  bool isInTextField(const engine::Touch& touch) const { return engine::isTouched(*this, touch); }
  void openIME() { attach(); }
  void closeIME() { detach(); }
  void setLimitNum(int bytes) { setByteLimit(bytes); }
  int getLimitNum() const { return byteLimit(); }
  bool getMask() const { return isMasked_; }
  // Stores a size that doesn't change the field.
  void setDesignedSize(engine::Size size) { designedSize_ = size; }
  engine::Size getDesignedSize() const { return designedSize_; }

 protected:
  void showInput() override;
  void onAttached() override;
  void onDetached() override;

 private:
  std::string masked(std::string_view text) const;

  bool isCursorShown_ = false;
  bool isMasked_ = false;
  engine::Size designedSize_;
};

// --- Nobody calls these yet; they are kept for code that builds on the client ---

inline int calcCharCount(const std::string& text) { return engine::utf8::characterCount(text); }

// Shortens a text to its first characters. Returns its previous size in bytes.
inline size_t cutCharByCount(std::string& text, int characters) {
  const size_t previousSize = text.size();
  text.resize(engine::utf8::byteIndexOf(text, characters));
  return previousSize;
}

}  // namespace Halvorn::UIExt
