#pragma once

#include <functional>
#include <string>

#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// What the keyboard types into. One receiver at a time: attaching one detaches the other.
class TextReceiver {
 public:
  virtual ~TextReceiver();

  void attach();  // opens the keyboard, also again
  void detach();
  bool isAttached() const;

  virtual void insertText(const std::string& text) = 0;
  virtual void deleteBackward() = 0;
  virtual void pressReturn() {}

 protected:
  virtual void onAttached() {}
  virtual void onDetached() {}
  virtual std::string keyboardKind() const = 0;  // see ScreenKeyboard.h
};

// What the platform side reports; nothing happens while no receiver is attached.
namespace keyboard {
TextReceiver* receiver();
void insertText(const std::string& text);
void deleteBackward();
void pressReturn();
}  // namespace keyboard

// A line of typed text: a button whose click opens the keyboard. Return, or a touch anywhere else, closes it.
class EditBox : public Button, public TextReceiver {
 public:
  // What an on-screen keyboard should offer. A Number takes digits, signs and points only.
  enum class Keyboard { Any, Number, Email, Url };

  static Ref<EditBox> create(Size size, const Ref<NineSlice>& background = nullptr);
  EditBox();

  const std::string& text() const { return text_; }
  virtual void setText(const std::string& text);  // replaces it, cut to the limit; tells nobody
  void setPlaceholder(const std::string& text);
  void setFont(const std::string& name, float size);  // of text and placeholder
  void setFontColor(Color color);
  void setPlaceholderColor(Color color);
  void setLimit(int characters) { limit_ = characters; }  // 0 for none
  void setPassword(bool hidden);                          // shows dots
  void setKeyboard(Keyboard kind) { keyboard_ = kind; }
  Keyboard keyboard() const { return keyboard_; }
  // Whether an on-screen keyboard starts sentences with a capital.
  void setCapitals(bool capitals) { capitals_ = capitals; }
  bool capitals() const { return capitals_; }
  // Whether its return key says that the text is done.
  void setDoneKey(bool done) { doneKey_ = done; }
  bool doneKey() const { return doneKey_; }

  std::function<void(EditBox&)> onBegin, onChange, onReturn, onEnd;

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
  void showText();
  void change(std::string text);  // by typing
  void tell(const std::function<void(EditBox&)>& handler);

  std::string text_, placeholder_;
  Ref<ClipNode> window_;  // onto the text, which may be longer
  Ref<Label> label_;
  Ref<ColorLayer> cursor_;
  Ref<Node> elsewhere_;  // hears the touches that close the keyboard
  Color fontColor_, placeholderColor_ = {150, 140, 130};
  int limit_ = 0;
  bool password_ = false, capitals_ = false, doneKey_ = false;
  Keyboard keyboard_ = Keyboard::Any;
};

// A label that is typed into. The text stands in two parts, before and after the cursor; what is typed goes between
// them. It draws no cursor and hears no touches of its own.
class TextField : public Label, public TextReceiver {
 public:
  static Ref<TextField> create(const std::string& placeholder, const std::string& font, float size);

  struct Delegate {
    virtual ~Delegate() = default;
    virtual void onTextFieldAttached(TextField&) {}
    virtual void onTextFieldDetached(TextField&) {}
    // These answer true to forbid what is about to happen.
    virtual bool onTextFieldInsert(TextField&, const std::string& /*text*/) { return false; }
    virtual bool onTextFieldDelete(TextField&, const std::string& /*text*/) { return false; }
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  const std::string& beforeCursor() const { return before_; }
  const std::string& afterCursor() const { return after_; }
  void setInput(const std::string& before);  // replaces the text before the cursor
  void splitAt(int characters);              // moves the cursor behind that many characters of the whole text
  const std::string& placeholder() const { return placeholder_; }
  void setPlaceholder(const std::string& text);

  int byteLimit() const { return byteLimit_; }  // of the whole text; typing stops there at a whole character
  void setByteLimit(int bytes) { byteLimit_ = bytes; }

  void insertText(const std::string& text) override;
  void deleteBackward() override;
  void pressReturn() override { detach(); }

 protected:
  virtual void showInput();  // puts both parts, or the placeholder, into the label
  void onAttached() override;
  void onDetached() override;
  std::string keyboardKind() const override { return "text done"; }
  void onExit() override;

 private:
  std::string before_, after_, placeholder_;
  int byteLimit_ = 256;
  Delegate* delegate_ = nullptr;
};

}  // namespace engine
