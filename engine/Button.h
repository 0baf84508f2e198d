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

// Whether the touch lies in the node's box. Returns false if the player can't see the node at this place, because it is
// hidden or an ancestor clips it.
bool isTouched(const Node& node, const Touch& touch);
// Whether a finger is scrolling a list that contains the node, or has just stopped the movement of this list. Such a
// touch is no tap on the node.
bool isInDraggedList(const Node& node);

// A title on a background picture that stretches to the button's size. Title, title colour and background can differ by
// the button's state.
//
// The button swallows every touch that begins on it, so that nodes below don't receive the touch. It is clicked when
// the finger is lifted on it, unless the finger has scrolled a list that contains the button.
class Button : public Node {
 public:
  enum class State { Normal, Pressed, Disabled };

  static Ref<Button> create(const std::string& title = "", const std::string& background = "");
  Button();

  // A state without a title, title colour or background of its own uses that of State::Normal.
  void setTitle(const std::string& title, State state = State::Normal);
  void setTitleColor(Color color, State state = State::Normal);
  void setBackground(const Ref<NineSlice>& background, State state = State::Normal);
  void setBackground(const std::string& file, State state = State::Normal);  // ignores missing files
  // Returns the label of the title. Callers can change its font, outline and position. By default, it lies in the
  // centre of the button.
  Label* titleLabel() const { return title_.get(); }

  // Sets the size of the button and its backgrounds. By default, the button is as large as its normal background, or as
  // its title if there is no such background.
  void setSize(Size size) override;
  // Sets the factor by which the button grows while it looks pressed.
  void setPressedScale(float scale) { pressedScale_ = scale; }

  // A disabled button is drawn in its disabled state. It still swallows touches, but they have no effect.
  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  // An untouchable button is drawn as usual. Touches reach the nodes below it.
  void setTouchable(bool touchable) { touchable_ = touchable; }

  // Makes the button look pressed or normal. The next touch on the button changes this again.
  void setHighlighted(bool highlighted);
  State state() const;

  void setPriority(int priority);  // smaller priorities receive touches first
  void onClick(ClickHandler handler) { clickHandler_ = std::move(handler); }
  virtual void click();  // has the effect of a tap
  // Name of the click handler in the layout file of the screen.
  const std::string& handlerName() const { return handlerName_; }
  void setHandlerName(std::string name) { handlerName_ = std::move(name); }

  void setOpacity(uint8_t opacity) override;  // also changes background and title
  void setColor(Color color) override;        // also changes the background

  void onEnter() override;
  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;
  void visit(Renderer& renderer, const Transform& parentToWorld) override;
  // Keeps a refresh of the screens from replacing what the player is about to tap.
  float maxRefreshDelay() const override { return TouchDispatcher::kSecondsUntilResting; }

 private:
  // Appearance of the button in one state. Empty members are taken from the normal state.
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

  std::array<Appearance, 3> appearances_;  // one appearance for each State
  Ref<Label> title_;
  Size preferredSize_;  // 0 x 0 unless setSize was called
  float pressedScale_ = 1.05f;

  int priority_ = 0;
  bool enabled_ = true;
  bool touchable_ = true;
  bool highlighted_ = false;     // looks pressed
  bool fingerCanClick_ = false;  // lifting the finger now would click

  ClickHandler clickHandler_;
  std::string handlerName_;
};

// A button with a tick. Every click first sets or removes the tick, and then calls the click handler.
class CheckBox : public Button {
 public:
  // Returns null if the picture of the tick is missing.
  static Ref<CheckBox> create(const std::string& background, const std::string& tick);

  bool isChecked() const;
  void setChecked(bool checked);

  void click() override;
  void setSize(Size size) override;

 private:
  Ref<Sprite> tick_;
};

}  // namespace engine
