#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>

#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

using ClickHandler = std::function<void(Node* sender)>;

// Whether the touch is on the node as the player sees it: inside its box, shown, and not cut off by a clipping
// ancestor.
bool isTouched(const Node& node, const Touch& touch);
// Whether a list around the node moves under the fingers, or has just been stopped by one.
bool isInDraggedList(const Node& node);

// A title over a stretching background, both by state. It answers only where the player sees it, swallows what it
// claims, and clicks when the finger is lifted inside, unless the finger was scrolling a list in the meantime.
class Button : public Node {
 public:
  enum class State { Normal, Pressed, Disabled };

  static Ref<Button> create(const std::string& title = "", const std::string& background = "");
  Button();

  // What a state lacks it takes from Normal.
  void setTitle(const std::string& title, State state = State::Normal);
  void setTitleColor(Color color, State state = State::Normal);
  void setBackground(const Ref<NineSlice>& background, State state = State::Normal);
  void setBackground(const std::string& file, State state = State::Normal);  // a missing picture changes nothing
  Label* titleLabel() const { return title_.get(); }  // for font, outline and place; it starts in the middle

  // The size of button and background. Without one it is that of the background, or else of the title.
  void setPreferredSize(Size size) { setSize(size); }
  void setSize(Size size) override;
  // By how much it grows while pressed; 1 for not at all.
  void setZoom(float zoom) { zoom_ = zoom; }

  // A disabled button takes its look of that state, and touches stop at it without effect. An untouchable one looks as
  // always and lets touches pass.
  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  void setTouchable(bool touchable) { touchable_ = touchable; }
  // Looks pressed; fingers change it too.
  void setHighlighted(bool highlighted);
  State state() const;

  void setPriority(int priority);
  void onClick(ClickHandler handler) { click_ = std::move(handler); }
  // What the layout calls the handler.
  const std::string& handlerName() const { return handlerName_; }
  void setHandlerName(std::string name) { handlerName_ = std::move(name); }
  virtual void click();  // does what a tap does

  void setOpacity(uint8_t opacity) override;  // of background and title too
  void setColor(Color color) override;        // of the background

  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;
  float holdsFor() const override { return TouchDispatcher::kResting; }
  void visit(Renderer& renderer, const Transform& parentToWorld) override;

 private:
  struct Look {
    std::optional<std::string> title;
    std::optional<Color> titleColor;
    Ref<NineSlice> background;
  };
  Look& look(State state) { return looks_[static_cast<size_t>(state)]; }
  void refresh();  // shows the look of the current state
  void letGo();    // the finger counts no longer

  std::array<Look, 3> looks_;  // by State
  Ref<Label> title_;
  Size preferred_;
  float zoom_ = 1.05f;
  int priority_ = 0;
  bool enabled_ = true, touchable_ = true, highlighted_ = false, pressed_ = false;
  ClickHandler click_;
  std::string handlerName_;
};

// A box that is ticked or not; a tap changes it before the click handler is called.
class CheckBox : public Button {
 public:
  static Ref<CheckBox> create(const std::string& background, const std::string& tick);

  bool isChecked() const;
  void setChecked(bool checked);
  void click() override;
  void setSize(Size size) override;

 private:
  Ref<Sprite> tick_;
};

// A picture in a menu, by state. Without a picture of their own the other states show the normal one.
class MenuItem : public Node {
 public:
  static Ref<MenuItem> create(const std::string& normal, const std::string& pressed = "",
                              const std::string& disabled = "");
  MenuItem() { setAnchor(0.5f, 0.5f); }

  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  void setPressed(bool pressed);
  void onClick(ClickHandler handler) { click_ = std::move(handler); }
  virtual void click();  // does what a tap does

 protected:
  virtual void refresh();
  bool enabled_ = true, pressed_ = false;

 private:
  std::array<Ref<Sprite>, 3> pictures_;  // by Button::State
  ClickHandler click_;
};

// Shows one of two items and changes to the other with every tap; `selected` is 0 or 1.
class ToggleItem : public MenuItem {
 public:
  static Ref<ToggleItem> create(const Ref<MenuItem>& first, const Ref<MenuItem>& second);

  int selected() const { return selected_; }
  void setSelected(int index);
  void click() override;

 protected:
  void refresh() override;

 private:
  std::array<Ref<MenuItem>, 2> items_;
  int selected_ = 0;
};

// Holds items that can be tapped. Of several under the finger the topmost answers; a finger may slide from one to the
// next.
class Menu : public Layer {
 public:
  static Ref<Menu> create() { return make<Menu>(); }
  Menu() { enableTouch(0, true); }

  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;
  float holdsFor() const override { return TouchDispatcher::kResting; }

 private:
  MenuItem* itemAt(const Touch& touch) const;
  void press(MenuItem* item);
  Ref<MenuItem> pressed_;
};

}  // namespace engine
