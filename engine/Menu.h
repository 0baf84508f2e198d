#pragma once

#include <array>
#include <string>

#include "engine/Button.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// An item of a Menu: a picture that can differ by the item's state. A state without a picture shows the normal one.
class MenuItem : public Node {
 public:
  // Returns null if the normal picture is missing.
  static Ref<MenuItem> create(const std::string& normal, const std::string& pressed = "",
                              const std::string& disabled = "");
  MenuItem() { setAnchor(0.5f, 0.5f); }

  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  void setPressed(bool pressed);

  void onClick(ClickHandler handler) { clickHandler_ = std::move(handler); }
  virtual void click();  // has the effect of a tap

 protected:
  // Shows the item in its current state.
  virtual void refresh();

  bool enabled_ = true;
  bool pressed_ = false;

 private:
  Button::State state() const;
  Ref<Sprite>& picture(Button::State state) { return pictures_[static_cast<size_t>(state)]; }

  std::array<Ref<Sprite>, 3> pictures_;  // one picture for each Button::State
  ClickHandler clickHandler_;
};

// A menu item that shows one of two other items. Each click changes to the other one.
class ToggleItem : public MenuItem {
 public:
  // Returns null if an item is null.
  static Ref<ToggleItem> create(const Ref<MenuItem>& first, const Ref<MenuItem>& second);

  int selected() const { return selected_; }  // 0 or 1
  void setSelected(int index);
  void click() override;

 protected:
  void refresh() override;

 private:
  std::array<Ref<MenuItem>, 2> items_;
  int selected_ = 0;
};

// A layer whose children are menu items. A touch presses the topmost enabled item under the finger. If the finger moves
// on to another item, this item is pressed instead. The pressed item is clicked when the finger is lifted.
class Menu : public Layer {
 public:
  static Ref<Menu> create() { return make<Menu>(); }
  Menu();

  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;
  // Keeps a refresh of the screens from replacing what the player is about to tap.
  float maxRefreshDelay() const override { return TouchDispatcher::kSecondsUntilResting; }

 private:
  MenuItem* findItemAt(const Touch& touch) const;
  void setPressedItem(MenuItem* item);

  Ref<MenuItem> pressedItem_;  // null if none is pressed
};

}  // namespace engine
