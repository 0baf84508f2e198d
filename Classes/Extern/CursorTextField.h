#pragma once

#include "engine/TextInput.h"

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

 protected:
  void showInput() override;
  void onAttached() override;
  void onDetached() override;

 private:
  void showCursor(bool shown);

  bool cursorShown_ = false, mask_ = false;
};

}  // namespace Halvorn::UIExt
