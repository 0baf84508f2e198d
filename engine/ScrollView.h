#pragma once

#include <functional>
#include <vector>

#include "engine/Button.h"
#include "engine/Node.h"

namespace engine {

enum class Direction { Horizontal = 0, Vertical = 1, Both = 2 };

// A window that shows a part of a larger content, which a finger can drag. The node's own size is that of the window.
//
// The offset is the position of the content's bottom-left corner in the window. In the directions of scrolling, it lies
// between minOffset and maxOffset. A finger can pull the content past these ends, but the content springs back. Content
// that is smaller than the window lies at its top left.
class ScrollView : public Layer {
 public:
  static Ref<ScrollView> create(Size window, const Ref<Node>& content = nullptr) {
    return make<ScrollView>(window, content);
  }
  // Without a content, the view begins with an empty one of the window's size.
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
  // Keeps the offset, as far as the new size allows it.
  void setContentSize(Size size);
  // Keeps the distance between the window and the content's top, as far as the new size allows it. Scrolling goes on.
  // For contents that are filled anew while the player may be reading them.
  void resizeContent(Size size);
  void setSize(Size window) override;
  using Node::setSize;

  // --- Settings ---
  Direction direction() const { return direction_; }
  void setDirection(Direction direction) { direction_ = direction; }
  void setBounces(bool bounces) { bounces_ = bounces; }  // can be pulled past an end
  bool clipsChildren() const override { return clips_; }
  void setClips(bool clips) { clips_ = clips; }
  void setTouchOn(bool on);        // off: ignores touches
  void setPriority(int priority);  // smaller ones receive touches first

  // --- Scrolling ---
  Point offset() const { return content_->position(); }
  Point minOffset() const;  // shows the right end and the top
  Point maxOffset() const;  // shows the left end and the bottom
  // Both functions end any other movement, and limit the offset to its range.
  virtual void setOffset(Point offset);
  virtual void setOffsetIn(Point offset, float seconds);
  // Ends a movement that setOffsetIn or the player's finger has started.
  void stopScrolling();
  // Moves the content as if a finger had dragged it, but without a touch that other nodes could receive, and not past
  // an end. This is for mouse wheels.
  void nudge(Point start, Point distance);

  // Whether a finger is scrolling the view, or has stopped a movement by its touch. Lifting this finger is then no tap.
  // The value stays true until all nodes have handled the end of the touch.
  bool isDragging() const override { return (isDragged_ || hasStoppedMovement_) && touchCount() > 0; }
  float holdsFor() const override { return TouchDispatcher::kResting; }

  void onExit() override;
  bool onTouchBegan(Touch& touch) override;
  void onTouchMoved(Touch& touch) override;
  void onTouchEnded(Touch& touch) override;
  void onTouchCancelled(Touch& touch) override;

 protected:
  static constexpr float kLongestTap = 7;  // points that a finger may move and still tap

  // Called after every change of the offset.
  virtual void didScroll();

  // Returns the number of fingers on the view. A finger counts until all nodes have handled the end of its touch.
  int touchCount() const;
  // Whether the current touch began by stopping a movement.
  bool hasStoppedMovement() const { return hasStoppedMovement_; }

  enum class Corner { TopLeft, BottomLeft };
  // Calls `changeContent`, which may change the content's size. Afterwards, the window has the same distance from the
  // given corner of the content as before, as far as the new size allows it, and scrolling goes on.
  void keepDistanceFrom(Corner corner, const std::function<void()>& changeContent);

 private:
  Point limited(Point offset) const;
  void applyOffset(Point offset);

  void onFrame(float dt);
  void updateFingerSpeed(float dt);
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

  std::vector<Ref<Touch>> fingers_;  // only the first one drags
  bool isDragged_ = false;
  bool hasStoppedMovement_ = false;
  Point draggedDistance_;  // since the last frame

  Point speed_;             // of the finger or the coasting content, in points per second
  float visibleSpeed_ = 0;  // of the content in the last frame, in points per second

  // The movement that setOffsetIn has started.
  Point targetOffset_;
  float secondsToTarget_ = 0;  // 0 without such a movement
};

}  // namespace engine
