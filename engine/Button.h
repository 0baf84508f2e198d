#pragma once

#include <array>
#include <functional>
#include <string>

#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

using ClickHandler = std::function<void(Node* sender)>;

// Priorities of the built-in receivers of touches. Scroll views are asked before buttons and swallow nothing.
constexpr int kScrollPriority = 0, kButtonPriority = 1, kMenuPriority = -128;

// A title over a stretching background, both by state. It answers only while it and all its ancestors are visible and
// the touch is inside every clipping ancestor; it swallows what it claims, and the click comes when the finger is
// lifted inside.
class Button : public Node {
 public:
  enum class State { Normal, Pressed, Disabled };

  static Ref<Button> create(const std::string& title = "", const std::string& background = "");
  Button();

  // What a state lacks it takes from Normal.
  void setTitle(const std::string& title, State state = State::Normal);
  const std::string& title() const { return looks_[0].title; }
  void setTitleColor(Color color, State state = State::Normal);
  void setBackground(const Ref<NineSlice>& background, State state = State::Normal);
  void setBackground(const std::string& file, State state = State::Normal);
  Label* titleLabel() const { return title_.get(); }  // for font, outline and place

  // The background takes this size; without one, that of its picture.
  void setPreferredSize(Size size);
  // By how much it grows while pressed; 1 for not at all.
  void setZoom(float zoom) { zoom_ = zoom; }

  // A disabled button looks and acts so. An untouchable one looks as always and lets touches pass.
  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  bool isTouchable() const { return touchable_; }
  void setTouchable(bool touchable) { touchable_ = touchable; }
  bool isHighlighted() const { return highlighted_; }
  void setHighlighted(bool highlighted);
  State state() const;

  void setPriority(int priority);
  void onClick(ClickHandler handler) { click_ = std::move(handler); }

  void setOpacity(uint8_t opacity) override;  // of background and title too
  void setColor(Color color) override;        // of the background
  void setSize(Size size) override;

  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 private:
  struct Look {
    std::string title;
    bool hasTitle = false, hasColor = false;
    Color titleColor;
    Ref<NineSlice> background;
  };
  void refresh();

  std::array<Look, 3> looks_;
  Ref<Label> title_;
  Size preferred_;
  float zoom_ = 1.05f;
  int priority_ = kButtonPriority;
  bool enabled_ = true, touchable_ = true, highlighted_ = false;
  ClickHandler click_;
};

// Whether the touch is on the node as the player sees it: inside its box, shown, and not cut off by a clipping
// ancestor.
bool isTouched(const Node& node, const Touch& touch);

// A row of pictures that can be tapped. Of several under the finger the topmost answers.
class MenuItem : public Node {
 public:
  static Ref<MenuItem> create(const std::string& normal, const std::string& pressed = "",
                              const std::string& disabled = "");
  MenuItem() { setAnchor(0.5f, 0.5f); }

  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  void onClick(ClickHandler handler) { click_ = std::move(handler); }
  virtual void activate();
  virtual void setPressed(bool pressed);

 protected:
  void refresh();
  std::array<Ref<Sprite>, 3> pictures_;  // by Button::State
  bool enabled_ = true, pressed_ = false;
  ClickHandler click_;
};

// Shows one of two items and changes to the other with every tap; `selected` is 0 or 1.
class ToggleItem : public MenuItem {
 public:
  static Ref<ToggleItem> create(const Ref<MenuItem>& first, const Ref<MenuItem>& second);

  int selected() const { return selected_; }
  void setSelected(int index);
  void activate() override;
  void setPressed(bool pressed) override;

 private:
  std::array<Ref<MenuItem>, 2> items_;
  int selected_ = 0;
};

class Menu : public Layer {
 public:
  static Ref<Menu> create() { return make<Menu>(); }
  Menu();

  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 private:
  MenuItem* itemAt(const Touch& touch) const;
  Ref<MenuItem> pressed_;
};

// A box that is ticked or not.
class CheckBox : public Button {
 public:
  static Ref<CheckBox> create(const std::string& background, const std::string& tick);

  bool isChecked() const;
  void setChecked(bool checked);
  void onTouchEnded(Touch& touch) override;

 private:
  Ref<Sprite> tick_;
};

}  // namespace engine
