#include "engine/TextInput.h"

#include <algorithm>
#include <limits>

#include "engine/Director.h"
#include "engine/ScreenKeyboard.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

constexpr float kCursorWidth = 2;
constexpr uint8_t kOpaque = 255;

TextReceiver* attachedReceiver = nullptr;
keyboard::ScreenKeyboard screenKeyboard;

void showScreenKeyboard(const std::string& kind) {
  if (screenKeyboard) screenKeyboard(kind);
}

void hideScreenKeyboard() { showScreenKeyboard(""); }

// Calls the function for the attached receiver, if there is one.
void callReceiver(const std::function<void(TextReceiver&)>& function) {
  if (!attachedReceiver) return;
  // The receiver's callbacks may remove it from the scene.
  const Ref<Object> keptAlive(dynamic_cast<Object*>(attachedReceiver));
  function(*attachedReceiver);
}

// Removes line breaks and other control characters, because all inputs have one line.
std::string withoutControlCharacters(std::string text) {
  constexpr char kDelete = 127;
  std::erase_if(text, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == kDelete; });
  return text;
}

std::string withoutLastCharacter(const std::string& text) {
  return text.substr(0, utf8::byteIndexOf(text, utf8::characterCount(text) - 1));
}

// Detaches an edit box from the keyboard when a touch begins outside the box.
class OutsideTouchHandler : public Node {
 public:
  explicit OutsideTouchHandler(EditBox& box) : box_(box) {}

  bool onTouchBegan(Touch& touch) override {
    const Ref<EditBox> keptAlive(&box_);  // its callbacks may remove it from the scene
    if (!isTouched(box_, touch)) box_.detach();
    return false;  // the touch is for other nodes, too
  }

 private:
  EditBox& box_;
};

}  // namespace

// --- TextReceiver and keyboard ---

TextReceiver::~TextReceiver() {
  if (attachedReceiver == this) attachedReceiver = nullptr;
}

bool TextReceiver::isAttached() const { return attachedReceiver == this; }

void TextReceiver::attach() {
  if (isAttached()) {
    // The player or another app may have closed the on-screen keyboard.
    showScreenKeyboard(keyboardKind());
    return;
  }
  if (attachedReceiver) attachedReceiver->detach();
  attachedReceiver = this;
  onAttached();  // also opens the on-screen keyboard
}

void TextReceiver::detach() {
  if (!isAttached()) return;
  attachedReceiver = nullptr;
  hideScreenKeyboard();
  onDetached();
}

void keyboard::setScreenKeyboard(ScreenKeyboard function) { screenKeyboard = std::move(function); }
TextReceiver* keyboard::receiver() { return attachedReceiver; }
void keyboard::insertText(const std::string& text) {
  callReceiver([&](TextReceiver& receiver) { receiver.insertText(text); });
}
void keyboard::deleteBackward() { callReceiver(&TextReceiver::deleteBackward); }
void keyboard::pressReturn() { callReceiver(&TextReceiver::pressReturn); }

// --- EditBox ---

Ref<EditBox> EditBox::create(Size size, const Ref<NineSlice>& background) {
  auto box = make<EditBox>();
  box->setBackground(background);
  box->setSize(size);
  return box;
}

EditBox::EditBox()
    : window_(ClipNode::create({})),
      label_(Label::create()),
      cursor_(ColorLayer::create(Color{}, kOpaque, {kCursorWidth, 0})),  // placeText sets its colour and height
      outsideTouchHandler_(make<OutsideTouchHandler>(*this)) {
  setPressedScale(1);  // doesn't grow when pressed
  label_->setAnchor(0, 0.5f);
  cursor_->setVisible(false);
  window_->addChild(label_);
  window_->addChild(cursor_);
  addChild(window_);
}

void EditBox::setText(const std::string& text) {
  text_ = text;
  if (characterLimit_ > 0) text_.resize(utf8::byteIndexOf(text, characterLimit_));
  refreshText();
}

void EditBox::setPlaceholder(const std::string& text) {
  placeholder_ = text;
  refreshText();
}

void EditBox::setPassword(bool isPassword) {
  password_ = isPassword;
  refreshText();
}

void EditBox::setFont(const std::string& name, float size) {
  label_->setFontName(name);
  label_->setFontSize(size);
  refreshText();
}

void EditBox::setFontColor(Color color) {
  fontColor_ = color;
  refreshText();
}

void EditBox::setPlaceholderColor(Color color) {
  placeholderColor_ = color;
  refreshText();
}

void EditBox::setSize(Size size) {
  Button::setSize(size);
  refreshText();
}

// Shows the text, or dots if it is a password. If the text is empty, shows the placeholder.
void EditBox::refreshText() {
  constexpr float kDotScale = 0.6f;  // unscaled, a dot is as large as a Chinese character
  label_->setScale(1);
  if (text_.empty()) {
    label_->setText(placeholder_);
    label_->setColor(placeholderColor_);
  } else if (password_) {
    std::string dots;
    const int characters = utf8::characterCount(text_);
    for (int i = 0; i < characters; ++i) {
      dots += "●";
    }
    label_->setText(dots);
    label_->setColor(fontColor_);
    label_->setScale(kDotScale);
  } else {
    label_->setText(text_);
    label_->setColor(fontColor_);
  }
  placeText();
}

// Places the text and the cursor in the box. If the text is too long, the box shows its end while the player types, and
// its beginning at other times.
void EditBox::placeText() {
  constexpr float kMargin = 5;
  const float width = std::max(0.0f, size().width - 2 * kMargin);
  const float middle = size().height / 2;
  window_->setPosition(kMargin, 0);
  window_->setSize(width, size().height);

  const float textWidth = text_.empty() ? 0 : label_->boundingBox().size.width;  // width without the placeholder
  const float leftThatShowsTheEnd = std::min(0.0f, width - textWidth - kCursorWidth);
  const float left = isAttached() ? leftThatShowsTheEnd : 0;
  label_->setPosition(left, middle);

  const float cursorHeight = label_->fontSize();
  cursor_->setColor(fontColor_);
  cursor_->setSize(kCursorWidth, cursorHeight);
  cursor_->setPosition(left + textWidth, middle - cursorHeight / 2);
}

void EditBox::call(const Callback& callback) {
  const Callback copy = callback;  // a copy, because the callback may replace itself
  if (copy) copy(*this);
}

// Sets a text that the player has edited.
void EditBox::changeText(std::string text) {
  text_ = std::move(text);
  refreshText();
  call(onChange);
}

void EditBox::insertText(const std::string& text) {
  std::string accepted = withoutControlCharacters(text);

  // A password may contain characters that the font lacks: the player needs them to log in, and the box shows only
  // dots.
  if (!password_) accepted = Font::get(label_->fontName()).withoutMissingCharacters(accepted);

  if (keyboard_ == Keyboard::Number) {
    constexpr std::string_view kNumberCharacters = "0123456789+-.";
    std::erase_if(accepted, [&](char c) { return kNumberCharacters.find(c) == kNumberCharacters.npos; });
  }

  if (characterLimit_ > 0) {
    const int remainingCharacters = std::max(0, characterLimit_ - utf8::characterCount(text_));
    accepted.resize(utf8::byteIndexOf(accepted, remainingCharacters));
  }

  if (!accepted.empty()) changeText(text_ + accepted);
}

void EditBox::deleteBackward() {
  if (!text_.empty()) changeText(withoutLastCharacter(text_));
}

void EditBox::pressReturn() {
  detach();
  call(onReturn);
}

void EditBox::click() {
  attach();
  Button::click();
}

void EditBox::onAttached() {
  // Nodes with the smallest priority receive touches first, so no other node can swallow them before.
  constexpr int kFirst = std::numeric_limits<int>::min();
  director().touches().add(outsideTouchHandler_.get(), kFirst);

  constexpr float kSecondsBetweenBlinks = 0.5f;
  cursor_->setVisible(true);
  schedule("blink", [this](float) { cursor_->setVisible(!cursor_->isVisible()); }, {.interval = kSecondsBetweenBlinks});

  refreshText();
  showScreenKeyboard(keyboardKind());
  call(onBegin);
}

void EditBox::onDetached() {
  director().touches().remove(outsideTouchHandler_.get());
  unschedule("blink");
  cursor_->setVisible(false);
  refreshText();
  call(onEnd);
}

std::string EditBox::keyboardKind() const {
  static constexpr const char* kKinds[] = {"text", "number", "email", "url"};  // names in the order of Keyboard
  std::string kind = kKinds[static_cast<size_t>(keyboard_)];
  if (password_) kind += " password";
  if (capitals_) kind += " capitals";
  if (doneKey_) kind += " done";
  return kind;
}

void EditBox::onExit() {
  detach();
  Button::onExit();
}

// --- TextField ---

Ref<TextField> TextField::create(const std::string& placeholder, const std::string& font, float size) {
  auto field = make<TextField>();
  field->setFontName(font);
  field->setFontSize(size);
  field->setPlaceholder(placeholder);
  return field;
}

void TextField::setPlaceholder(const std::string& text) {
  placeholder_ = text;
  showInput();
}

void TextField::setTextBeforeCursor(const std::string& text) {
  beforeCursor_ = text;
  showInput();
}

void TextField::moveCursorTo(int characters) {
  const std::string text = beforeCursor_ + afterCursor_;
  const size_t cursor = utf8::byteIndexOf(text, characters);
  beforeCursor_ = text.substr(0, cursor);
  afterCursor_ = text.substr(cursor);
  showInput();
}

void TextField::insertText(const std::string& text) {
  const std::string drawable = Font::get(fontName()).withoutMissingCharacters(withoutControlCharacters(text));
  const size_t limit = static_cast<size_t>(std::max(0, byteLimit_));
  const size_t usedBytes = beforeCursor_.size() + afterCursor_.size();
  const size_t remainingBytes = usedBytes < limit ? limit - usedBytes : 0;
  const std::string accepted(utf8::truncated(drawable, remainingBytes));
  if (accepted.empty()) return;

  const bool isPrevented = delegate_ && delegate_->onTextFieldInsert(*this, accepted);
  if (!isPrevented) setTextBeforeCursor(beforeCursor_ + accepted);
}

void TextField::deleteBackward() {
  if (beforeCursor_.empty()) return;
  const std::string remaining = withoutLastCharacter(beforeCursor_);
  const std::string deleted = beforeCursor_.substr(remaining.size());

  const bool isPrevented = delegate_ && delegate_->onTextFieldDelete(*this, deleted);
  if (!isPrevented) setTextBeforeCursor(remaining);
}

void TextField::showInput() {
  const std::string text = beforeCursor_ + afterCursor_;
  setText(text.empty() ? placeholder_ : text);
}

void TextField::onAttached() {
  if (delegate_) delegate_->onTextFieldAttached(*this);
  // Opens the keyboard last, because the game then moves up if the keyboard would cover the field. The delegate may
  // just have moved the field.
  showScreenKeyboard(keyboardKind());
}

void TextField::onDetached() {
  if (delegate_) delegate_->onTextFieldDetached(*this);
}

void TextField::onExit() {
  detach();
  Label::onExit();
}

}  // namespace engine
