#pragma once

#include <functional>
#include <string>

#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// What the on-screen keyboard types into. One receiver at a time: attaching one detaches the other.
class TextReceiver {
 public:
  virtual ~TextReceiver();

  bool attach();  // opens the keyboard
  void detach();
  bool isAttached() const;

  virtual void insertText(const std::string& text) = 0;
  virtual void deleteBackward() = 0;
  virtual void pressReturn() {}
  virtual void onAttached() {}
  virtual void onDetached() {}
};

// What the platform side reports; nothing happens while no receiver is attached.
namespace keyboard {
TextReceiver* receiver();
void insertText(const std::string& text);
void deleteBackward();
void pressReturn();
}  // namespace keyboard

// A line of typed text on a stretching background. A tap opens the keyboard, return or a tap elsewhere closes it.
class EditBox : public Node, public TextReceiver {
 public:
  enum class Keyboard { Any, Number, Email, Url };

  static Ref<EditBox> create(Size size, const Ref<NineSlice>& background = nullptr);
  EditBox();

  const std::string& text() const { return text_; }
  void setText(const std::string& text);  // replaces it, cut to the limit; tells nobody
  void setPlaceholder(const std::string& text);
  void setFont(const std::string& name, float size);
  void setFontColor(Color color);
  void setPlaceholderColor(Color color);
  void setLimit(int characters) { limit_ = characters; }  // 0 for none
  void setPassword(bool hidden);
  void setCapitals(bool capitals) { capitals_ = capitals; }
  void setKeyboard(Keyboard kind) { kind_ = kind; }
  void setPriority(int priority);

  std::function<void(EditBox&)> onBegin, onChange, onReturn, onEnd;

  void insertText(const std::string& text) override;
  void deleteBackward() override;
  void pressReturn() override;
  void onAttached() override;
  void onDetached() override;

  void setSize(Size size) override;
  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;

 private:
  void refresh();

  std::string text_, placeholder_;
  Ref<NineSlice> background_;
  Ref<Label> label_, cursor_;
  Color fontColor_, placeholderColor_ = {150, 140, 130};
  int limit_ = 0, priority_ = 1;
  bool password_ = false, capitals_ = false;
  Keyboard kind_ = Keyboard::Any;
};

// A label that is typed into. The text stands in two parts, before and after the cursor; what is typed goes between
// them. It draws no cursor of its own.
class TextField : public Label, public TextReceiver {
 public:
  static Ref<TextField> create(const std::string& placeholder, const std::string& font, float size);

  // Calls on the delegate answer true to forbid what is about to happen.
  struct Delegate {
    virtual ~Delegate() = default;
    virtual bool onTextFieldAttach(TextField&) { return false; }
    virtual bool onTextFieldDetach(TextField&) { return false; }
    virtual bool onTextFieldInsert(TextField&, const std::string& /*text*/) { return false; }
    virtual bool onTextFieldDelete(TextField&, const std::string& /*text*/) { return false; }
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  const std::string& beforeCursor() const { return before_; }
  const std::string& afterCursor() const { return after_; }
  // Replaces the text before the cursor; the subclass shows it as it likes.
  virtual void setInput(const std::string& before);
  void splitAt(int characters);  // moves the cursor behind that many characters of the whole text
  const std::string& placeholder() const { return placeholder_; }
  void setPlaceholder(const std::string& text);

  int byteLimit() const { return byteLimit_; }  // of the whole text; typing stops there at a whole character
  void setByteLimit(int bytes) { byteLimit_ = bytes; }

  void insertText(const std::string& text) override;
  void deleteBackward() override;
  void pressReturn() override { detach(); }

 protected:
  virtual void showInput();  // puts both parts, or the placeholder, into the label

 private:
  std::string before_, after_, placeholder_;
  int byteLimit_ = 256;
  Delegate* delegate_ = nullptr;
};

}  // namespace engine
