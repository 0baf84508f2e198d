#include "engine/TextInput.h"

#include <algorithm>
#include <limits>

#include "engine/Director.h"
#include "engine/ScreenKeyboard.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

TextReceiver* attached = nullptr;
keyboard::Screen screen;

void showKeyboard(const std::string& kind) {
  if (screen) screen(kind);
}

void tellReceiver(const std::function<void(TextReceiver&)>& call) {
  if (!attached) return;
  // It may leave the stage in its own callbacks.
  const Ref<Object> held(dynamic_cast<Object*>(attached));
  call(*attached);
}

// Both kinds of input have one line: line breaks and other control characters are left out.
std::string withoutControls(std::string text) {
  std::erase_if(text, [](char c) { return static_cast<unsigned char>(c) < ' ' || c == 127; });
  return text;
}

void eraseLast(std::string& text) { text.resize(utf8::position(text, utf8::length(text) - 1)); }

}  // namespace

TextReceiver::~TextReceiver() {
  if (attached == this) attached = nullptr;
}

bool TextReceiver::isAttached() const { return attached == this; }

void TextReceiver::attach() {
  // The player, or another app, may have put the keyboard away.
  if (attached == this) return showKeyboard(keyboardKind());
  if (attached) attached->detach();
  attached = this;
  onAttached();
}

void TextReceiver::detach() {
  if (attached != this) return;
  attached = nullptr;
  showKeyboard("");
  onDetached();
}

void keyboard::setScreen(Screen shows) { screen = std::move(shows); }
TextReceiver* keyboard::receiver() { return attached; }
void keyboard::insertText(const std::string& text) {
  tellReceiver([&](TextReceiver& receiver) { receiver.insertText(text); });
}
void keyboard::deleteBackward() { tellReceiver(&TextReceiver::deleteBackward); }
void keyboard::pressReturn() { tellReceiver(&TextReceiver::pressReturn); }

namespace {

// Asked ahead of everybody, so that nobody can swallow the touch before.
class Elsewhere : public Node {
 public:
  explicit Elsewhere(EditBox& box) : box_(box) {}
  bool onTouchBegan(Touch& touch) override {
    const Ref<EditBox> held(&box_);  // it may leave the stage when its typing ends
    if (!isTouched(box_, touch)) box_.detach();
    return false;
  }

 private:
  EditBox& box_;
};

}  // namespace

Ref<EditBox> EditBox::create(Size size, const Ref<NineSlice>& background) {
  auto box = make<EditBox>();
  box->setBackground(background);
  box->setSize(size);
  return box;
}

EditBox::EditBox()
    : window_(ClipNode::create({})),
      label_(Label::create()),
      cursor_(ColorLayer::create({}, 255, {2, 0})),
      elsewhere_(make<Elsewhere>(*this)) {
  setZoom(1);
  label_->setAnchor(0, 0.5f);
  cursor_->setVisible(false);
  window_->addChild(label_);
  window_->addChild(cursor_);
  addChild(window_);
}

void EditBox::setText(const std::string& text) {
  text_ = limit_ > 0 ? text.substr(0, utf8::position(text, limit_)) : text;
  showText();
}

void EditBox::setPlaceholder(const std::string& text) {
  placeholder_ = text;
  showText();
}

void EditBox::setFont(const std::string& name, float size) {
  label_->setFontName(name);
  label_->setFontSize(size);
  showText();
}

void EditBox::setFontColor(Color color) {
  fontColor_ = color;
  showText();
}

void EditBox::setPlaceholderColor(Color color) {
  placeholderColor_ = color;
  showText();
}

void EditBox::setPassword(bool hidden) {
  password_ = hidden;
  showText();
}

void EditBox::setSize(Size size) {
  Button::setSize(size);
  showText();
}

void EditBox::showText() {
  std::string shown = text_;
  if (password_) {
    shown.clear();
    for (int i = utf8::length(text_); i > 0; --i) {
      shown += "●";
    }
  }
  label_->setText(text_.empty() ? placeholder_ : shown);
  label_->setColor(text_.empty() ? placeholderColor_ : fontColor_);
  label_->setScale(password_ && !text_.empty() ? 0.6f : 1);  // the dots are as large as a Chinese character

  constexpr float kMargin = 5;
  const float width = std::max(0.0f, size().width - 2 * kMargin), middle = size().height / 2;
  window_->setPosition(kMargin, 0);
  window_->setSize(width, size().height);
  // While typing, the end of a long text shows; otherwise its beginning.
  const float textWidth = text_.empty() ? 0 : label_->boundingBox().size.width;
  const float left = isAttached() ? std::min(0.0f, width - textWidth - cursor_->size().width) : 0;
  label_->setPosition(left, middle);
  cursor_->setColor(fontColor_);
  cursor_->setSize(cursor_->size().width, label_->fontSize());
  cursor_->setPosition(left + textWidth, middle - label_->fontSize() / 2);
}

void EditBox::change(std::string text) {
  text_ = std::move(text);
  showText();
  tell(onChange);
}

void EditBox::tell(const std::function<void(EditBox&)>& handler) {
  // A copy, since the handler may set another one.
  if (const auto held = handler) held(*this);
}

void EditBox::insertText(const std::string& text) {
  std::string typed = withoutControls(text);
  if (!password_) typed = Font::get(label_->fontName()).drawable(typed);
  if (keyboard_ == Keyboard::Number) {
    std::erase_if(typed, [](char c) { return std::string_view("0123456789+-.").find(c) == std::string_view::npos; });
  }
  if (limit_ > 0) typed.resize(utf8::position(typed, std::max(0, limit_ - utf8::length(text_))));
  if (!typed.empty()) change(text_ + typed);
}

void EditBox::deleteBackward() {
  if (text_.empty()) return;
  std::string rest = text_;
  eraseLast(rest);
  change(rest);
}

void EditBox::pressReturn() {
  detach();
  tell(onReturn);
}

void EditBox::click() {
  attach();
  Button::click();
}

void EditBox::onAttached() {
  director().touches().add(elsewhere_.get(), std::numeric_limits<int>::min());
  cursor_->setVisible(true);
  schedule("blink", [this](float) { cursor_->setVisible(!cursor_->isVisible()); }, {.interval = 0.5f});
  showText();
  showKeyboard(keyboardKind());
  tell(onBegin);
}

std::string EditBox::keyboardKind() const {
  static constexpr const char* kKinds[] = {"text", "number", "email", "url"};
  std::string kind = kKinds[static_cast<size_t>(keyboard_)];
  if (password_) kind += " password";
  if (capitals_) kind += " capitals";
  if (doneKey_) kind += " done";
  return kind;
}

void EditBox::onDetached() {
  director().touches().remove(elsewhere_.get());
  unschedule("blink");
  cursor_->setVisible(false);
  showText();
  tell(onEnd);
}

void EditBox::onExit() {
  detach();
  Button::onExit();
}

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

void TextField::setInput(const std::string& before) {
  before_ = before;
  showInput();
}

void TextField::splitAt(int characters) {
  const std::string whole = before_ + after_;
  const size_t cursor = utf8::position(whole, characters);
  before_ = whole.substr(0, cursor);
  after_ = whole.substr(cursor);
  showInput();
}

void TextField::insertText(const std::string& text) {
  const size_t used = before_.size() + after_.size(), limit = static_cast<size_t>(std::max(0, byteLimit_));
  const std::string known = Font::get(fontName()).drawable(withoutControls(text));
  const std::string typed(utf8::cut(known, limit - std::min(used, limit)));
  if (typed.empty() || (delegate_ && delegate_->onTextFieldInsert(*this, typed))) return;
  setInput(before_ + typed);
}

void TextField::deleteBackward() {
  if (before_.empty()) return;
  std::string rest = before_;
  eraseLast(rest);
  if (delegate_ && delegate_->onTextFieldDelete(*this, before_.substr(rest.size()))) return;
  setInput(rest);
}

void TextField::showInput() { setText(before_.empty() && after_.empty() ? placeholder_ : before_ + after_); }

void TextField::onAttached() {
  if (delegate_) delegate_->onTextFieldAttached(*this);
  showKeyboard(keyboardKind());  // last: the delegate may have moved it
}
void TextField::onDetached() {
  if (delegate_) delegate_->onTextFieldDetached(*this);
}
void TextField::onExit() {
  detach();
  Label::onExit();
}

}  // namespace engine
