#pragma once

#include <functional>
#include <string>

#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// Something that receives the input of the keyboard while it is attached. Only one receiver is attached at a time.
class TextReceiver {
 public:
  virtual ~TextReceiver();

  // Detaches the previous receiver and opens the on-screen keyboard. If this receiver is attached already, only opens
  // the keyboard again.
  void attach();
  void detach();  // also closes the on-screen keyboard
  bool isAttached() const;

  virtual void insertText(const std::string& text) = 0;
  virtual void deleteBackward() = 0;
  virtual void pressReturn() {}

 protected:
  virtual void onAttached() {}
  virtual void onDetached() {}
  // Describes the on-screen keyboard for this receiver, in the words of ScreenKeyboard.h.
  virtual std::string keyboardKind() const = 0;
};

// The platform's side of text input. The functions pass input on to the attached receiver, if there is one.
namespace keyboard {
TextReceiver* receiver();  // null if none is attached
void insertText(const std::string& text);
void deleteBackward();
void pressReturn();
}  // namespace keyboard

// A box for one line of text. A click attaches it to the keyboard; the return key, or a touch outside the box, detaches
// it.
class EditBox : public Button, public TextReceiver {
 public:
  enum class Keyboard { Any, Number, Email, Url };

  static Ref<EditBox> create(Size size, const Ref<NineSlice>& background = nullptr);
  EditBox();

  const std::string& text() const { return text_; }
  // Replaces the text, up to the limit. Doesn't call onChange.
  virtual void setText(const std::string& text);
  void setPlaceholder(const std::string& text);
  void setLimit(int characters) { limit_ = characters; }  // 0 for none
  void setPassword(bool isPassword);                      // shows dots instead of the text

  void setFont(const std::string& name, float size);  // also for the placeholder
  void setFontColor(Color color);
  void setPlaceholderColor(Color color);

  // The kind of on-screen keyboard. With Number, the box accepts only digits, signs and points.
  Keyboard keyboard() const { return keyboard_; }
  void setKeyboard(Keyboard keyboard) { keyboard_ = keyboard; }
  // Whether the on-screen keyboard begins sentences with a capital letter.
  bool capitals() const { return capitals_; }
  void setCapitals(bool capitals) { capitals_ = capitals; }
  // Whether the return key of the on-screen keyboard is labelled "done".
  bool doneKey() const { return doneKey_; }
  void setDoneKey(bool doneKey) { doneKey_ = doneKey; }

  // Callbacks for the player's actions. The return key detaches the box first, so onEnd comes before onReturn.
  using Callback = std::function<void(EditBox&)>;
  Callback onBegin;   // the box was attached
  Callback onChange;  // the text was edited
  Callback onEnd;     // the box was detached
  Callback onReturn;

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
  int limit_ = 0;
  bool password_ = false;
  Color fontColor_;
  Color placeholderColor_ = {150, 140, 130};

  Ref<ClipNode> window_;  // hides the part of a long text that doesn't fit into the box
  Ref<Label> label_;
  Ref<ColorLayer> cursor_;
  Ref<Node> outsideTouches_;  // detaches the box when a touch begins outside it

  Keyboard keyboard_ = Keyboard::Any;
  bool capitals_ = false;
  bool doneKey_ = false;
};

// A label whose text the player can edit, at a cursor that may stand inside the text. The label doesn't draw the cursor
// and doesn't react to touches.
class TextField : public Label, public TextReceiver {
 public:
  static Ref<TextField> create(const std::string& placeholder, const std::string& font, float size);

  struct Delegate {
    virtual ~Delegate() = default;
    virtual void onTextFieldAttached(TextField&) {}
    virtual void onTextFieldDetached(TextField&) {}
    // These are called before the player's input changes the text. They return true to prevent the change.
    virtual bool onTextFieldInsert(TextField&, const std::string& /*text*/) { return false; }
    virtual bool onTextFieldDelete(TextField&, const std::string& /*text*/) { return false; }
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  const std::string& beforeCursor() const { return beforeCursor_; }
  const std::string& afterCursor() const { return afterCursor_; }
  // Replaces the text before the cursor.
  void setInput(const std::string& text);
  // Moves the cursor behind the given number of characters, counted from the start of the text.
  void splitAt(int characters);

  const std::string& placeholder() const { return placeholder_; }
  void setPlaceholder(const std::string& text);

  // The greatest length of the whole text that the player can type.
  int byteLimit() const { return byteLimit_; }
  void setByteLimit(int bytes) { byteLimit_ = bytes; }

  void insertText(const std::string& text) override;
  void deleteBackward() override;
  void pressReturn() override { detach(); }

 protected:
  virtual void showInput();  // updates the label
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
