#pragma once

#include <string>
#include <string_view>

#include "engine/TextInput.h"
#include "engine/Utf8.h"

namespace Halvorn::UIExt {

// A text field that shows a blinking cursor while it is attached to the keyboard.
//
// Screens use it through CTextFieldTTFLayer, which handles the taps. To use a field alone, register it for touches: a
// tap on the field then opens the keyboard, and a tap elsewhere closes it.
class CCursorTextFieldTTF : public engine::TextField {
 public:
  static engine::Ref<CCursorTextFieldTTF> textFieldWithPlaceHolder(const std::string& placeholder,
                                                                   const std::string& font, float size);

  // Shows asterisks instead of the text, as for a password.
  void setMask(bool isMasked);

  // Shows or hides the cursor. While the field is attached to the keyboard, it does so itself, to make the cursor
  // blink.
  void setShowCursor(bool isShown);

  // Moves the cursor behind the given fraction of the text's characters, 0 to 1.
  void UpdateInfoByTouch(float fraction);

  // Returns the fraction of the text that lies before a tap, 0 to 1. It is an estimate from the usual widths of
  // characters. The text may have two lines, whose boxes are given in the coordinates of `tap`. A tap outside both
  // lines means the end of the text.
  float GetCutPercent(engine::Point tap, const engine::Rect& firstLine, const engine::Rect& secondLine) const;

  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

  // --- Nobody calls these yet

  // Returns the field's box relative to its anchor.
  engine::Rect getRect() const { return {{-anchor().x * size().width, -anchor().y * size().height}, size()}; }
  bool isInTextField(const engine::Touch& touch) const { return engine::isTouched(*this, touch); }
  void openIME() { attach(); }
  void closeIME() { detach(); }
  void setLimitNum(int bytes) { setByteLimit(bytes); }
  int getLimitNum() const { return byteLimit(); }
  bool getMask() const { return isMasked_; }
  // The designed size has no effect.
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

// --- Nobody calls these yet

inline int calcCharCount(const std::string& text) { return engine::utf8::length(text); }

// Keeps only the first characters of a text. Returns the number of bytes that the text had before.
inline size_t cutCharByCount(std::string& text, int characters) {
  const size_t bytes = text.size();
  text.resize(engine::utf8::position(text, characters));
  return bytes;
}

}  // namespace Halvorn::UIExt
