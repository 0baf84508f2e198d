#include "engine/Menu.h"

#include <algorithm>

namespace engine {

// --- MenuItem ---

Ref<MenuItem> MenuItem::create(const std::string& normal, const std::string& pressed, const std::string& disabled) {
  auto item = make<MenuItem>();
  const std::string* files[] = {&normal, &pressed, &disabled};
  for (size_t i = 0; i < item->pictures_.size(); ++i) {
    if (files[i]->empty()) continue;
    item->pictures_[i] = Sprite::create(*files[i]);
    item->addChild(item->pictures_[i]);
  }

  const bool hasNormalPicture = item->pictures_[0] != nullptr;
  if (!hasNormalPicture) return nullptr;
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
  const ClickHandler handler = clickHandler_;  // a copy, because the handler may replace itself
  if (handler) handler(this);
}

Button::State MenuItem::state() const {
  if (!enabled_) return Button::State::Disabled;
  return pressed_ ? Button::State::Pressed : Button::State::Normal;
}

// Shows the picture of the current state.
void MenuItem::refresh() {
  const Ref<Sprite>& normal = pictures_[0];
  if (!normal) return;

  const Ref<Sprite>& current = pictures_[static_cast<size_t>(state())];
  const Ref<Sprite>& shown = current ? current : normal;
  setSize(normal->size());
  for (const Ref<Sprite>& picture : pictures_) {
    if (!picture) continue;
    picture->setVisible(picture == shown);
    picture->setPosition(size().width / 2, size().height / 2);
  }
}

// --- ToggleItem ---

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
  const Ref<MenuItem>& selectedItem = items_[static_cast<size_t>(selected_)];
  setSize(selectedItem->size());
  for (const Ref<MenuItem>& item : items_) {
    item->setVisible(item == selectedItem);
    item->setPosition(size().width / 2, size().height / 2);
    item->setEnabled(enabled_);
    item->setPressed(pressed_);
  }
}

// --- Menu ---

Menu::Menu() {
  constexpr int kPriority = 0;
  constexpr bool kSwallows = true;
  enableTouch(kPriority, kSwallows);
}

void Menu::onExit() {
  setPressedItem(nullptr);
  Layer::onExit();
}

// Returns the topmost enabled item under the finger, or null.
MenuItem* Menu::findItemAt(const Touch& touch) const {
  MenuItem* topmost = nullptr;
  for (const Ref<Node>& child : children()) {
    auto* item = dynamic_cast<MenuItem*>(child.get());
    if (item && item->isEnabled() && isTouched(*item, touch)) topmost = item;
  }
  return topmost;
}

void Menu::setPressedItem(MenuItem* item) {
  if (pressedItem_ == item) return;
  if (pressedItem_) pressedItem_->setPressed(false);
  pressedItem_ = Ref<MenuItem>(item);
  if (pressedItem_) pressedItem_->setPressed(true);
}

bool Menu::onTouchBegan(Touch& touch) {
  setPressedItem(findItemAt(touch));
  return pressedItem_ != nullptr;
}

void Menu::onTouchMoved(Touch& touch) { setPressedItem(findItemAt(touch)); }

void Menu::onTouchEnded(Touch& touch) {
  const Ref<MenuItem> item = pressedItem_;
  setPressedItem(nullptr);
  if (item && item == findItemAt(touch)) item->click();
}

void Menu::onTouchCancelled(Touch&) { setPressedItem(nullptr); }

}  // namespace engine
