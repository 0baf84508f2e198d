#include "engine/Button.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {
namespace {

bool covers(const Node& node, Point world) {
  const Transform toWorld = node.toWorld();
  return !toWorld.isFlat() && Rect{{}, node.size()}.contains(toWorld.inverse().apply(world));
}

// Whether the finger scrolls a list that the node stands in.
bool isScrolling(const Node& node, const Touch& touch) {
  return (touch.location - touch.start).length() > TouchDispatcher::kTremble && isInDraggedList(node);
}

Point middle(Size size) { return {size.width / 2, size.height / 2}; }

}  // namespace

bool isTouched(const Node& node, const Touch& touch) {
  if (!node.isShown() || !covers(node, touch.location)) return false;
  for (const Node* above = node.parent(); above; above = above->parent()) {
    if (above->clipsChildren() && !covers(*above, touch.location)) return false;
  }
  return true;
}

bool isInDraggedList(const Node& node) {
  for (const Node* above = node.parent(); above; above = above->parent()) {
    if (above->isDragging()) return true;
  }
  return false;
}

Ref<Button> Button::create(const std::string& title, const std::string& background) {
  auto button = make<Button>();
  button->setTitle(title);
  if (!background.empty()) button->setBackground(background);
  return button;
}

Button::Button() : title_(Label::create()) {
  setAnchor(0.5f, 0.5f);
  addChild(title_);
}

void Button::setTitle(const std::string& title, State state) {
  // What the label shows so far is the normal title, to return to.
  if (!looks_[0].title) looks_[0].title = title_->text();
  look(state).title = title;
  refresh();
}

void Button::setTitleColor(Color color, State state) {
  if (!looks_[0].titleColor) looks_[0].titleColor = title_->color();
  look(state).titleColor = color;
  refresh();
}

void Button::setBackground(const Ref<NineSlice>& background, State state) {
  if (const Ref<NineSlice> old = std::exchange(look(state).background, background)) old->removeFromParent();
  refresh();
}

void Button::setBackground(const std::string& file, State state) {
  if (const auto background = NineSlice::create(file)) setBackground(background, state);
}

void Button::setSize(Size size) {
  preferred_ = size;
  refresh();
}

void Button::refresh() {
  const Look &normal = looks_[0], &now = look(state());
  if (const auto& title = now.title ? now.title : normal.title) title_->setText(*title);
  if (const auto& color = now.titleColor ? now.titleColor : normal.titleColor) title_->setColor(*color);

  const Point before = middle(size());
  if (preferred_ != Size{}) {
    Node::setSize(preferred_);
  } else {
    Node::setSize(normal.background ? normal.background->size() : title_->size());
  }
  title_->setPosition(title_->position() + middle(size()) - before);

  const Ref<NineSlice>& shown = now.background ? now.background : normal.background;
  for (const Look& look : looks_) {
    if (!look.background) continue;
    if (look.background->parent() != this) addChild(look.background, -1);
    look.background->setVisible(look.background == shown);
    look.background->setPosition(middle(size()));
    look.background->setSize(size());
    look.background->setColor(color());
    look.background->setOpacity(opacity());
  }
}

Button::State Button::state() const {
  if (!enabled_) return State::Disabled;
  return highlighted_ ? State::Pressed : State::Normal;
}

void Button::setEnabled(bool enabled) {
  enabled_ = enabled;
  refresh();
}

void Button::setHighlighted(bool highlighted) {
  if (highlighted == highlighted_) return;
  highlighted_ = highlighted;
  refresh();
}

void Button::setPriority(int priority) {
  priority_ = priority;
  director().touches().setPriority(this, priority);
}

void Button::setOpacity(uint8_t opacity) {
  Node::setOpacity(opacity);
  title_->setOpacity(opacity);
  refresh();
}

void Button::setColor(Color color) {
  Node::setColor(color);
  refresh();
}

void Button::click() {
  // A copy, since the handler may set another one.
  if (const ClickHandler handler = click_) handler(this);
}

void Button::onEnter() {
  if (isRunning()) return;
  refresh();  // font and text of the title may have changed since
  director().touches().add(this, priority_, true);
  Node::onEnter();
}

void Button::onExit() {
  director().touches().remove(this);
  if (pressed_) letGo();
  Node::onExit();
}

void Button::letGo() {
  pressed_ = false;
  setHighlighted(false);
}

bool Button::onTouchBegan(Touch& touch) {
  if (!touchable_ || !isTouched(*this, touch)) return false;
  if (enabled_ && !isInDraggedList(*this) && director().touches().isMeantFor(name() + '\n' + title_->text())) {
    pressed_ = true;
    setHighlighted(true);
  }
  return true;
}

void Button::onTouchMoved(Touch& touch) {
  if (!pressed_) return;
  if (isScrolling(*this, touch)) {
    letGo();
  } else {
    setHighlighted(isTouched(*this, touch));
  }
}

void Button::onTouchEnded(Touch& touch) {
  if (!pressed_) return;
  letGo();
  if (enabled_ && touchable_ && isTouched(*this, touch)) click();
}

void Button::onTouchCancelled(Touch&) {
  if (pressed_) letGo();
}

void Button::visit(Renderer& renderer, const Transform& parentToWorld) {
  if (state() != State::Pressed) return Node::visit(renderer, parentToWorld);
  // Grown about its middle, without touching the scale that the screen has set.
  const Point centre = toParent().apply(middle(size()));
  const Transform zoom{zoom_, 0, 0, zoom_, centre.x * (1 - zoom_), centre.y * (1 - zoom_)};
  Node::visit(renderer, zoom.then(parentToWorld));
}

Ref<CheckBox> CheckBox::create(const std::string& background, const std::string& tick) {
  auto box = make<CheckBox>();
  box->setBackground(background);
  box->tick_ = Sprite::create(tick);
  if (!box->tick_) return nullptr;
  box->tick_->setVisible(false);
  box->addChild(box->tick_);
  box->setSize(box->size());
  return box;
}

void CheckBox::setSize(Size size) {
  Button::setSize(size);
  if (tick_) tick_->setPosition(middle(this->size()));
}

void CheckBox::setChecked(bool checked) {
  if (tick_) tick_->setVisible(checked);
}

bool CheckBox::isChecked() const { return tick_ && tick_->isVisible(); }

void CheckBox::click() {
  setChecked(!isChecked());
  Button::click();
}

Ref<MenuItem> MenuItem::create(const std::string& normal, const std::string& pressed, const std::string& disabled) {
  auto item = make<MenuItem>();
  const std::string* files[] = {&normal, &pressed, &disabled};
  for (size_t i = 0; i < item->pictures_.size(); ++i) {
    if (!files[i]->empty()) item->pictures_[i] = Sprite::create(*files[i]);
    item->addChild(item->pictures_[i]);
  }
  if (!item->pictures_[0]) return nullptr;
  item->refresh();
  return item;
}

void MenuItem::setEnabled(bool enabled) {
  enabled_ = enabled;
  refresh();
}

void MenuItem::setPressed(bool pressed) {
  pressed_ = pressed;
  refresh();
}

void MenuItem::click() {
  if (const ClickHandler handler = click_) handler(this);
}

void MenuItem::refresh() {
  if (!pictures_[0]) return;
  const Button::State state = !enabled_  ? Button::State::Disabled
                              : pressed_ ? Button::State::Pressed
                                         : Button::State::Normal;
  const Ref<Sprite>& own = pictures_[static_cast<size_t>(state)];
  const Ref<Sprite>& shown = own ? own : pictures_[0];
  setSize(pictures_[0]->size());
  for (const Ref<Sprite>& picture : pictures_) {
    if (!picture) continue;
    picture->setVisible(picture == shown);
    picture->setPosition(middle(size()));
  }
}

Ref<ToggleItem> ToggleItem::create(const Ref<MenuItem>& first, const Ref<MenuItem>& second) {
  if (!first || !second) return nullptr;
  auto toggle = make<ToggleItem>();
  toggle->items_ = {first, second};
  toggle->addChild(first);
  toggle->addChild(second);
  toggle->refresh();
  return toggle;
}

void ToggleItem::setSelected(int index) {
  selected_ = std::clamp(index, 0, 1);
  refresh();
}

void ToggleItem::click() {
  setSelected(1 - selected_);
  MenuItem::click();
}

void ToggleItem::refresh() {
  if (!items_[0]) return;
  setSize(items_[static_cast<size_t>(selected_)]->size());
  for (int i = 0; i < 2; ++i) {
    MenuItem& item = *items_[static_cast<size_t>(i)];
    item.setVisible(i == selected_);
    item.setPosition(middle(size()));
    item.setEnabled(enabled_);
    item.setPressed(pressed_);
  }
}

void Menu::onExit() {
  press(nullptr);
  Layer::onExit();
}

MenuItem* Menu::itemAt(const Touch& touch) const {
  MenuItem* topmost = nullptr;
  for (const Ref<Node>& child : children()) {
    auto* item = dynamic_cast<MenuItem*>(child.get());
    if (item && item->isEnabled() && isTouched(*item, touch)) topmost = item;
  }
  return topmost;
}

void Menu::press(MenuItem* item) {
  if (pressed_ == item) return;
  if (pressed_) pressed_->setPressed(false);
  pressed_ = Ref<MenuItem>(item);
  if (pressed_) pressed_->setPressed(true);
}

bool Menu::onTouchBegan(Touch& touch) {
  press(itemAt(touch));
  return pressed_ != nullptr;
}

void Menu::onTouchMoved(Touch& touch) { press(itemAt(touch)); }

void Menu::onTouchEnded(Touch& touch) {
  const Ref<MenuItem> item = pressed_;
  press(nullptr);
  if (item && item == itemAt(touch)) item->click();
}

void Menu::onTouchCancelled(Touch&) { press(nullptr); }

}  // namespace engine
