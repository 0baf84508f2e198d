#pragma once

#include <functional>
#include <vector>

#include "engine/Button.h"
#include "engine/Node.h"

namespace engine {

enum class Direction { Horizontal, Vertical, Both };

// A window that shows a part of a larger node, the *content*. The player scrolls by dragging the content with a finger.
// The size of the scroll view is that of the window.
//
// The *offset* is the position of the content's bottom-left corner in the window. It usually lies between minOffset()
// and maxOffset(). Only a finger can pull the content past these ends, and then the content springs back. A content
// that is smaller than the window lies at its top left.
class ScrollView : public Layer {
 public:
  static Ref<ScrollView> create(Size window, const Ref<Node>& content = nullptr) {
    return make<ScrollView>(window, content);
  }
  // Without a content, the view begins with an empty node of the window's size.
  explicit ScrollView(Size window = {}, const Ref<Node>& content = nullptr);

  struct Delegate {
    virtual ~Delegate() = default;
    virtual void scrollViewDidScroll(ScrollView*) {}
  };
  void setDelegate(Delegate* delegate) { delegate_ = delegate; }

  // --- Content and window ---

  Node* content() const { return content_.get(); }
  void setContent(const Ref<Node>& content);
  Size contentSize() const { return content_->size(); }
  // Changes the content's size. Keeps the offset, unless the new size makes it invalid.
  void setContentSize(Size size);
  // Changes the content's size. The window stays at the same distance from the content's top, as far as the new size
  // allows, and scrolling goes on. Screens use this when they update a content that the player may be reading.
  void resizeContentKeepingPlace(Size size);
  void setSize(Size window) override;
  using Node::setSize;

  // --- Settings ---

  Direction direction() const { return direction_; }
  void setDirection(Direction direction) { direction_ = direction; }
  // Sets whether a finger can pull the content past an end.
  void setBounces(bool bounces) { bounces_ = bounces; }
  // Sets whether the content is invisible outside the window.
  void setClips(bool clips) { clips_ = clips; }
  bool clipsChildren() const override { return clips_; }
  void setTouchEnabled(bool on);
  void setPriority(int priority);  // smaller priorities receive touches first

  // --- Scrolling ---

  Point offset() const { return content_->position(); }
  Point minOffset() const;  // offset at the right end and the top of the content
  Point maxOffset() const;  // offset at the left end and the bottom of the content
  // Both functions stop any other movement. An offset outside the range is replaced by the nearest valid one.
  void setOffset(Point offset);
  void scrollToOffset(Point offset, float seconds);
  // Stops the movement after scrollToOffset or after a drag.
  void stopScrolling();
  // Scrolls as if a finger had moved from `start` (in the design space) by `distance`, but not past an end. Only this
  // view receives the simulated touch. Used for mouse wheels.
  void simulateDrag(Point start, Point distance);

  // Whether a finger is scrolling the view, or has just stopped its movement. The result stays true until all nodes
  // have received the end of the touch.
  bool isDragging() const override { return (isDragged_ || hasStoppedMovement_) && touchCount() > 0; }
  // Keeps a refresh of the screens from replacing what the player is about to tap.
  float maxRefreshDelay() const override { return TouchDispatcher::kSecondsUntilResting; }

  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  // Distance in points that a finger may move during a tap. A longer movement is a drag.
  static constexpr float kMaxTapDistance = 7;

  // Called after every change of the offset.
  virtual void didScroll();

  // Returns the number of fingers on the view. A finger counts until all nodes have received the end of its touch.
  int touchCount() const;
  // Whether the current touch has stopped a movement of the content. Such a touch is no tap.
  bool hasStoppedMovement() const { return hasStoppedMovement_; }

  enum class Corner { TopLeft, BottomLeft };
  // Calls `changeContent`, which may change the content's size. The window stays at the same distance from this corner
  // of the content, as far as the new size allows, and scrolling goes on. Doesn't call didScroll.
  void keepDistanceFrom(Corner corner, const std::function<void()>& changeContent);

 private:
  Point offsetShowing(Corner corner) const;
  Point limited(Point offset) const;
  void applyOffset(Point offset);

  void onFrame(float dt);
  void updateFingerVelocity(float dt);
  void moveToTarget(float dt);
  void coast(float dt);

  void beginDrag(Touch& touch);
  void forgetLiftedFingers();

  Ref<Node> content_;
  Delegate* delegate_ = nullptr;

  Direction direction_ = Direction::Both;
  int priority_ = 0;
  bool bounces_ = true;
  bool clips_ = true;
  bool touchOn_ = true;

  std::vector<Ref<Touch>> fingers_;  // only the first finger drags
  bool isDragged_ = false;
  bool hasStoppedMovement_ = false;
  Point draggedDistance_;  // distance dragged since the last frame

  // Velocity of the dragging finger, then of the coasting content, in points per second.
  Point velocity_;
  // Speed of the content in the last frame, in points per second. A touch that stops fast content is no tap.
  float contentSpeed_ = 0;

  // The movement that scrollToOffset has started.
  Point targetOffset_;
  float secondsToTarget_ = 0;  // 0 unless scrollToOffset is scrolling
};

}  // namespace engine
