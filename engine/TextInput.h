#pragma once

#include <functional>
#include <string>

#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// Base class for everything that receives the player's keyboard input. A receiver gets input while it is *attached* to
// the keyboard. Only one receiver is attached at a time.
class TextReceiver {
 public:
  virtual ~TextReceiver();

  // Detaches the previous receiver, attaches this one and opens the on-screen keyboard. If this receiver is attached
  // already, only opens the keyboard again.
  void attach();
  // Also closes the on-screen keyboard.
  void detach();
  bool isAttached() const;

  // Called for the player's input.
  virtual void insertText(const std::string& text) = 0;
  virtual void deleteBackward() = 0;
  virtual void pressReturn() {}

 protected:
  // Called by attach(). EditBox and TextField open the on-screen keyboard here.
  virtual void onAttached() {}
  virtual void onDetached() {}
  // Returns the kind of on-screen keyboard that this receiver needs. ScreenKeyboard.h lists the kinds.
  virtual std::string keyboardKind() const = 0;
};

namespace keyboard {

// Returns the attached receiver, or null.
TextReceiver* receiver();

// The platform calls these functions when the player types. They pass the input to the attached receiver. Without one,
// they do nothing.
void insertText(const std::string& text);
void deleteBackward();
void pressReturn();

}  // namespace keyboard

// A box for one line of text. A tap on the box attaches it to the keyboard. The return key, or a touch outside the box,
// detaches it.
class EditBox : public Button, public TextReceiver {
 public:
  enum class Keyboard { Any, Number, Email, Url };

  static Ref<EditBox> create(Size size, const Ref<NineSlice>& background = nullptr);
  EditBox();

  const std::string& text() const { return text_; }
  // Replaces the text, and cuts off what exceeds the limit. Doesn't call onChange.
  virtual void setText(const std::string& text);
  void setPlaceholder(const std::string& text);  // shown while the text is empty
  // Sets the greatest number of characters, or 0 for no limit.
  void setCharacterLimit(int characters) { characterLimit_ = characters; }
  // Sets whether the box shows dots instead of the text.
  void setPassword(bool isPassword);

  void setFont(const std::string& name, float size);  // font of text and placeholder
  void setFontColor(Color color);
  void setPlaceholderColor(Color color);

  // Kind of the on-screen keyboard. With Keyboard::Number, the box accepts only digits, signs and points.
  Keyboard keyboard() const { return keyboard_; }
  void setKeyboard(Keyboard keyboard) { keyboard_ = keyboard; }
  // Whether the on-screen keyboard begins sentences with a capital letter.
  bool capitals() const { return capitals_; }
  void setCapitals(bool capitals) { capitals_ = capitals; }
  // Whether the return key of the on-screen keyboard is labelled "done".
  bool doneKey() const { return doneKey_; }
  void setDoneKey(bool doneKey) { doneKey_ = doneKey; }

  // Callbacks for screens. The return key first detaches the box, so onEnd is called before onReturn.
  using Callback = std::function<void(EditBox&)>;
  Callback onBegin;   // called after the box was attached to the keyboard
  Callback onChange;  // called after the player changed the text
  Callback onEnd;     // called after the box was detached from the keyboard
  Callback onReturn;  // called after the return key

  void insertText(const std::string& text) override;
  void deleteBackward() override;
  void pressReturn() override;

  void setSize(Size size) override;
  void click() override;
  void onExit() override;

 protected:
  void onAttached() override;
  void onDetached() override;
  std::string keyboardKind() const override;

 private:
  void refreshText();
  void placeText();
  void changeText(std::string text);
  void call(const Callback& callback);

  std::string text_;
  std::string placeholder_;
  int characterLimit_ = 0;  // 0 for no limit
  bool password_ = false;
  Color fontColor_;
  Color placeholderColor_ = {150, 140, 130};

  Ref<ClipNode> window_;  // clips a text that is too long
  Ref<Label> label_;
  Ref<ColorLayer> cursor_;
  Ref<Node> outsideTouchHandler_;

  Keyboard keyboard_ = Keyboard::Any;
  bool capitals_ = false;
  bool doneKey_ = false;
};

// A label whose text the player can edit. The cursor can be at any place in the text. The class itself doesn't draw the
// cursor and doesn't handle touches.
class TextField : public Label, public TextReceiver {
 public:
  static Ref<TextField> create(const std::string& placeholder, const std::string& font, float size);

  struct Delegate {
    virtual ~Delegate() = default;
    virtual void onTextFieldAttached(TextField&) {}
    virtual void onTextFieldDetached(TextField&) {}
    // Called before the player's input changes the text. The delegate returns true to prevent the change.
    virtual bool onTextFieldInsert(TextField&, const std::string& /*newText*/) { return false; }
    virtual bool onTextFieldDelete(TextField&, const std::string& /*deletedText*/) { return false; }
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  const std::string& beforeCursor() const { return beforeCursor_; }
  const std::string& afterCursor() const { return afterCursor_; }
  // Replaces only the text before the cursor.
  void setTextBeforeCursor(const std::string& text);
  // Moves the cursor. `characters` is the number of characters before the new place.
  void moveCursorTo(int characters);

  const std::string& placeholder() const { return placeholder_; }
  void setPlaceholder(const std::string& text);

  // Greatest size of the whole text, in bytes of UTF-8. It limits only the player's input, not setTextBeforeCursor.
  int byteLimit() const { return byteLimit_; }
  void setByteLimit(int bytes) { byteLimit_ = bytes; }

  void insertText(const std::string& text) override;
  void deleteBackward() override;
  void pressReturn() override { detach(); }

 protected:
  // Updates the label after a change of the text, the cursor or the placeholder.
  virtual void showInput();
  void onAttached() override;
  void onDetached() override;
  std::string keyboardKind() const override { return "text done"; }
  void onExit() override;

 private:
  std::string beforeCursor_;
  std::string afterCursor_;
  std::string placeholder_;
  int byteLimit_ = 256;
  Delegate* delegate_ = nullptr;
};

}  // namespace engine
