#pragma once

#include "engine/TextInput.h"
#include "engine/Utf8.h"

namespace Halvorn::UIExt {

// A text to type into, with a blinking cursor that can stand inside it. Screens have it in a CTextFieldTTFLayer, which
// opens the keyboard; alone it opens the keyboard itself once it is registered for touches.
class CCursorTextFieldTTF : public engine::TextField {
 public:
  static engine::Ref<CCursorTextFieldTTF> textFieldWithPlaceHolder(const std::string& placeholder,
                                                                   const std::string& font, float size);

  void setMask(bool hidden);  // shows stars, as for a password

  // Puts the cursor after that part of the text, from 0 to 1.
  void UpdateInfoByTouch(float fraction);
  // The part of the text that lies before a tap, going by the usual width of its letters. The boxes are those of the
  // two lines that it may have; a tap in neither means the end of the text.
  float GetCutPercent(engine::Point tap, const engine::Rect& firstLine, const engine::Rect& secondLine) const;

  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

  // --- Nobody calls these yet
  engine::Rect getRect() const { return {{-anchor().x * size().width, -anchor().y * size().height}, size()}; }
  bool isInTextField(const engine::Touch& touch) const { return engine::isTouched(*this, touch); }
  void openIME() { attach(); }
  void closeIME() { detach(); }
  void setLimitNum(int bytes) { setByteLimit(bytes); }
  int getLimitNum() const { return byteLimit(); }
  bool getMask() const { return mask_; }
  void setShowCursor(bool shown) { showCursor(shown); }
  void setDesignedSize(engine::Size size) { designedSize_ = size; }
  engine::Size getDesignedSize() const { return designedSize_; }

 protected:
  void showInput() override;
  void onAttached() override;
  void onDetached() override;

 private:
  void showCursor(bool shown);

  bool cursorShown_ = false, mask_ = false;
  engine::Size designedSize_;
};

// Nobody calls these yet.
inline int calcCharCount(const std::string& text) { return engine::utf8::length(text); }
// Keeps so many characters, and tells how many bytes there were.
inline size_t cutCharByCount(std::string& text, int characters) {
  const size_t bytes = text.size();
  text.resize(engine::utf8::position(text, characters));
  return bytes;
}

}  // namespace Halvorn::UIExt
