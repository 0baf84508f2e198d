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

// Whether the touch lies on a part of the node's box that the player can see. Hidden nodes have no such part, and
// clipping ancestors can cut it off.
bool isTouched(const Node& node, const Touch& touch);
// Whether the node lies in a list that a finger is scrolling or has just stopped.
bool isInDraggedList(const Node& node);

// A title on a background that stretches. Both can differ by the button's state.
//
// The button swallows every touch that begins on it. It is clicked when the finger is lifted on it, unless the finger
// has scrolled a list around the button in the meantime.
class Button : public Node {
 public:
  enum class State { Normal, Pressed, Disabled };

  static Ref<Button> create(const std::string& title = "", const std::string& background = "");
  Button();

  // A state without a title, colour or background of its own uses that of the normal state.
  void setTitle(const std::string& title, State state = State::Normal);
  void setTitleColor(Color color, State state = State::Normal);
  void setBackground(const Ref<NineSlice>& background, State state = State::Normal);
  void setBackground(const std::string& file, State state = State::Normal);  // ignores missing pictures
  // The title's label, for changes of its font, outline and position. It begins in the centre of the button.
  Label* titleLabel() const { return title_.get(); }

  // Sets the size of the button and its backgrounds. Until then, the button is as large as its normal background, or as
  // its title if there is none.
  void setPreferredSize(Size size) { setSize(size); }
  void setSize(Size size) override;
  // The button's scale while it is pressed, relative to its normal size.
  void setZoom(float scale) { pressedScale_ = scale; }

  // A disabled button looks disabled and swallows touches without effect. An untouchable one looks as usual and lets
  // touches through to the nodes below.
  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  void setTouchable(bool touchable) { touchable_ = touchable; }

  // Makes the button look pressed. Touches change this, too.
  void setHighlighted(bool highlighted);
  State state() const;

  void setPriority(int priority);  // smaller ones receive touches first
  void onClick(ClickHandler handler) { clickHandler_ = std::move(handler); }
  virtual void click();  // has the same effect as a tap
  // The name of the click handler in the layout file.
  const std::string& handlerName() const { return handlerName_; }
  void setHandlerName(std::string name) { handlerName_ = std::move(name); }

  void setOpacity(uint8_t opacity) override;  // also for background and title
  void setColor(Color color) override;        // also for the background

  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;
  float holdsFor() const override { return TouchDispatcher::kResting; }
  void visit(Renderer& renderer, const Transform& parentToWorld) override;

 private:
  // What one state looks like, as far as it differs from the normal state.
  struct Appearance {
    std::optional<std::string> title;
    std::optional<Color> titleColor;
    Ref<NineSlice> background;
  };
  Appearance& appearance(State state) { return appearances_[static_cast<size_t>(state)]; }
  const Appearance& appearance(State state) const { return appearances_[static_cast<size_t>(state)]; }

  void refresh();
  void refreshTitle();
  void refreshSize();
  void refreshBackgrounds();
  void endPress();

  std::array<Appearance, 3> appearances_;  // by State
  Ref<Label> title_;
  Size preferredSize_;
  float pressedScale_ = 1.05f;

  int priority_ = 0;
  bool enabled_ = true;
  bool touchable_ = true;
  bool highlighted_ = false;
  bool pressed_ = false;  // by a finger that can still click

  ClickHandler clickHandler_;
  std::string handlerName_;
};

// A button with a tick, which every click sets or removes. The click handler is called afterwards.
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

}  // namespace engine
