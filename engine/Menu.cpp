/*
 * Implements menus whose items show a picture for each state. The touch callbacks of Menu find the
 * item under the finger, keep it in `pressedItem_`, and click it if the finger is lifted over it.
 * The setters of an item change a flag and call refresh(), which derives the visible picture from
 * the flags. A toggle is an item that holds two others and passes its flags on to them.
 */
#include "engine/Menu.h"

#include <algorithm>

namespace engine {

// --- MenuItem ---

Ref<MenuItem> MenuItem::create(const std::string& normal, const std::string& pressed, const std::string& disabled) {
  auto item = make<MenuItem>();
  const auto addPicture = [&](Button::State state, const std::string& file) {
    if (file.empty()) return;
    const Ref<Sprite> sprite = Sprite::create(file);
    if (!sprite) return;
    item->picture(state) = sprite;
    item->addChild(sprite);
  };
  addPicture(Button::State::Normal, normal);
  addPicture(Button::State::Pressed, pressed);
  addPicture(Button::State::Disabled, disabled);

  // The normal picture is required, because refresh() takes the size from it and shows it for
  // states without a picture.
  if (!item->picture(Button::State::Normal)) return nullptr;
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

void MenuItem::refresh() {
  const Ref<Sprite>& normal = picture(Button::State::Normal);
  if (!normal) return;

  const Ref<Sprite>& current = picture(state());
  // A disabled item without a disabled picture, for example, shows the normal one.
  const Ref<Sprite>& shown = current ? current : normal;
  setSize(normal->size());
  for (const Ref<Sprite>& statePicture : pictures_) {
    if (!statePicture) continue;
    statePicture->setVisible(statePicture == shown);
    statePicture->setPosition(size().width / 2, size().height / 2);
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
  // Keeps the value valid as an index into `items_`: 5 becomes 1, and -1 becomes 0.
  selected_ = std::clamp(index, 0, 1);
  refresh();
}

void ToggleItem::click() {
  // Switches before the handler runs, so the handler already sees the new selection.
  setSelected(1 - selected_);
  MenuItem::click();
}

void ToggleItem::refresh() {
  // create() sets both items together, so checking the first is enough.
  const bool hasItems = items_[0] != nullptr;
  if (!hasItems) return;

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
  enableTouch(kPriority, kSwallowsTouches);
}

void Menu::onExit() {
  // Otherwise the item would still look pressed when the menu is shown again.
  setPressedItem(nullptr);
  Layer::onExit();
}

// Returns the topmost enabled item under the finger, or null. Later children lie on top of earlier ones.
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

// A finger that slides onto another item presses that one instead, and beside the items none is
// pressed.
void Menu::onTouchMoved(Touch& touch) { setPressedItem(findItemAt(touch)); }

void Menu::onTouchEnded(Touch& touch) {
  // This reference keeps the item alive after the next line has cleared the member.
  const Ref<MenuItem> item = pressedItem_;
  setPressedItem(nullptr);
  if (item && item == findItemAt(touch)) item->click();
}

void Menu::onTouchCancelled(Touch&) { setPressedItem(nullptr); }

}  // namespace engine
