#include "engine/ScrollView.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {
namespace {

// Multiplies the part of the value that lies outside the range.
float scaleOutside(float value, float low, float high, float factor) {
  const float inside = std::clamp(value, low, high);
  return inside + (value - inside) * factor;
}

// Returns the offset after a finger has moved. Past an end, the content moves half as far as the finger.
float draggedOffset(float offset, float distance, float low, float high) {
  const float fingerOffset = scaleOutside(offset, low, high, 2) + distance;
  return scaleOutside(fingerOffset, low, high, 0.5f);
}

// Moves the offset by its speed, slows it down, and pulls it back if it lies past an end.
void coastAlongAxis(float& offset, float& speed, float low, float high, float dt) {
  // Rates of exponential decay, per second.
  constexpr float kFriction = 3;
  constexpr float kFrictionPastEnd = 20;
  constexpr float kSpring = 10;  // for the distance past the end

  const bool isPastEnd = offset < low || offset > high;
  const float friction = isPastEnd ? kFrictionPastEnd : kFriction;
  const float speedFactor = std::exp(-friction * dt);
  const float distance = speed * (1 - speedFactor) / friction;
  offset = scaleOutside(offset + distance, low, high, std::exp(-kSpring * dt));
  speed *= speedFactor;
}

}  // namespace

ScrollView::ScrollView(Size window, const Ref<Node>& content) {
  Node::setSize(window);
  setContent(content);
  enableTouch(priority_);
}

// --- Content and window ---

void ScrollView::setContent(const Ref<Node>& content) {
  if (content_ && content_ == content) return;
  if (content_) removeChild(content_.get());

  content_ = content;
  if (!content_) {
    content_ = Node::create();
    content_->setSize(size());
  }
  content_->setIgnoresAnchor(false);
  content_->setAnchor(0, 0);
  addChild(content_);
}

void ScrollView::setContentSize(Size size) {
  content_->setSize(size);
  applyOffset(limited(offset()));
}

void ScrollView::resizeContent(Size size) {
  keepDistanceFrom(Corner::TopLeft, [&] { content_->setSize(size); });
  didScroll();
}

void ScrollView::keepDistanceFrom(Corner corner, const std::function<void()>& changeContent) {
  // The offset at which the window shows the corner.
  const auto cornerOffset = [&] { return Point{0, corner == Corner::TopLeft ? minOffset().y : 0}; };
  const Point oldCornerOffset = cornerOffset();
  const Point oldOffset = limited(offset());
  const Point pulledPastEnd = offset() - oldOffset;

  changeContent();

  const Point change = cornerOffset() - oldCornerOffset;
  content_->setPosition(limited(oldOffset + change) + pulledPastEnd);
  targetOffset_ = limited(targetOffset_ + change);
}

void ScrollView::setSize(Size window) {
  Node::setSize(window);
  applyOffset(limited(offset()));
}

// --- Settings ---

void ScrollView::setTouchOn(bool on) {
  // To register again would move the view behind others in the dispatcher's order.
  if (on == touchOn_) return;
  touchOn_ = on;
  if (on) {
    enableTouch(priority_);
  } else {
    disableTouch();
  }
}

void ScrollView::setPriority(int priority) {
  priority_ = priority;
  if (touchOn_) enableTouch(priority);
}

// --- The offset ---

Point ScrollView::minOffset() const {
  return {std::min(0.0f, size().width - contentSize().width), size().height - contentSize().height};
}
Point ScrollView::maxOffset() const { return {0, std::max(0.0f, size().height - contentSize().height)}; }

// Returns the nearest offset within the range. A direction in which the view doesn't scroll has no limits.
Point ScrollView::limited(Point offset) const {
  const Point low = minOffset();
  const Point high = maxOffset();
  if (direction_ != Direction::Vertical) offset.x = std::clamp(offset.x, low.x, high.x);
  if (direction_ != Direction::Horizontal) offset.y = std::clamp(offset.y, low.y, high.y);
  return offset;
}

void ScrollView::applyOffset(Point offset) {
  if (offset == this->offset()) return;
  content_->setPosition(offset);
  didScroll();
}

void ScrollView::didScroll() {
  if (delegate_) delegate_->scrollViewDidScroll(this);
}

void ScrollView::setOffset(Point offset) {
  stopScrolling();
  applyOffset(limited(offset));
}

void ScrollView::setOffsetIn(Point offset, float seconds) {
  if (seconds <= 0) return setOffset(offset);
  stopScrolling();
  targetOffset_ = limited(offset);
  secondsToTarget_ = seconds;
  schedule(&ScrollView::onFrame);
}

void ScrollView::stopScrolling() {
  speed_ = {};
  visibleSpeed_ = 0;
  secondsToTarget_ = 0;
}

void ScrollView::nudge(Point start, Point distance) {
  const Ref<ScrollView> keptAlive(this);
  constexpr int kNoFinger = -1;
  const auto touch = make<Touch>(kNoFinger, start);
  const bool bounces = bounces_;
  bounces_ = false;
  if (onTouchBegan(*touch)) {
    touch->location = start + distance;
    onTouchMoved(*touch);
    onTouchEnded(*touch);
  }
  touch->isOver = true;
  bounces_ = bounces;
}

// --- Movement, frame by frame ---

// Called every frame while a finger is on the view or the content moves.
void ScrollView::onFrame(float dt) {
  forgetLiftedFingers();
  if (!fingers_.empty()) {
    updateFingerSpeed(dt);
    return;
  }

  const Point oldOffset = offset();
  if (secondsToTarget_ > 0) {
    moveToTarget(dt);
  } else {
    coast(dt);
  }
  if (dt > 0) visibleSpeed_ = (offset() - oldOffset).length() / dt;
}

// Updates the speed at which the content will coast when the finger is lifted. Averages it over some frames, because
// the device doesn't report the finger's position at the same rate as frames are drawn.
void ScrollView::updateFingerSpeed(float dt) {
  if (dt > 0) {
    speed_ = speed_ * 0.4f + draggedDistance_ * (0.6f / dt);
    visibleSpeed_ = speed_.length();
  }
  draggedDistance_ = {};
}

// Moves the content towards the target of setOffsetIn.
void ScrollView::moveToTarget(float dt) {
  if (secondsToTarget_ <= dt) {
    secondsToTarget_ = 0;
    applyOffset(targetOffset_);
    return;
  }
  const float part = dt / secondsToTarget_;
  secondsToTarget_ -= dt;
  applyOffset(offset() + (targetOffset_ - offset()) * part);
}

// Lets the content move on by itself after a drag, until it is at rest.
void ScrollView::coast(float dt) {
  const Point low = minOffset();
  const Point high = maxOffset();
  Point next = offset();
  if (direction_ != Direction::Vertical) coastAlongAxis(next.x, speed_.x, low.x, high.x, dt);
  if (direction_ != Direction::Horizontal) coastAlongAxis(next.y, speed_.y, low.y, high.y, dt);
  if (!bounces_) next = limited(next);

  constexpr float kInvisibleSpeed = 10;       // points per second
  constexpr float kInvisibleDistance = 0.5f;  // points
  const float distancePastEnd = (next - limited(next)).length();
  const bool isAtRest = speed_.length() < kInvisibleSpeed && distancePastEnd < kInvisibleDistance;
  if (isAtRest) {
    speed_ = {};
    unschedule(&ScrollView::onFrame);
    next = limited({std::round(next.x), std::round(next.y)});  // text is sharp on whole points
  }
  applyOffset(next);
}

// --- Touches ---

// Relies on the touches themselves, because the view's own onTouchEnded isn't called if its touches were switched off
// during a drag.
int ScrollView::touchCount() const {
  return static_cast<int>(std::ranges::count_if(fingers_, [](const auto& finger) { return !finger->isOver; }));
}

void ScrollView::forgetLiftedFingers() {
  std::erase_if(fingers_, [](const auto& finger) { return finger->isOver; });
}

bool ScrollView::onTouchBegan(Touch& touch) {
  if (!isTouched(*this, touch)) return false;

  forgetLiftedFingers();
  const bool isFirstFinger = fingers_.empty();
  // At a lower speed, the player can aim at something in the moving content, so that the touch may be a tap.
  constexpr float kSpeedToAim = 60;  // points per second
  hasStoppedMovement_ = isFirstFinger && isScheduled(&ScrollView::onFrame) && visibleSpeed_ > kSpeedToAim;
  if (isFirstFinger) {
    stopScrolling();
    isDragged_ = false;
    draggedDistance_ = {};
    schedule(&ScrollView::onFrame);
  }
  fingers_.emplace_back(&touch);
  return true;
}

void ScrollView::onTouchMoved(Touch& touch) {
  if (!isDragged_) {
    const bool isStillTap = (touch.location - touch.start).length() < kLongestTap;
    if (isStillTap) return;
    beginDrag(touch);
  }
  const bool isDraggingFinger = !fingers_.empty() && fingers_.front() == &touch;
  if (!isDraggingFinger) return;
  secondsToTarget_ = 0;

  const Point low = minOffset();
  const Point high = maxOffset();
  const Point distance = toNodeSpace(touch.location) - toNodeSpace(touch.previous);
  Point next = offset();
  if (direction_ != Direction::Vertical) {
    next.x = draggedOffset(next.x, distance.x, low.x, high.x);
    draggedDistance_.x += distance.x;
  }
  if (direction_ != Direction::Horizontal) {
    next.y = draggedOffset(next.y, distance.y, low.y, high.y);
    draggedDistance_.y += distance.y;
  }
  applyOffset(bounces_ ? next : limited(next));
}

// Makes this finger the one that drags. Cancels the touches of all others, because the content moves away under them.
void ScrollView::beginDrag(Touch& touch) {
  isDragged_ = true;
  const auto fingers = fingers_;  // a copy, because the cancelled touches change the list
  for (const Ref<Touch>& finger : fingers) {
    if (finger != &touch && !finger->isOver) director().touches().cancelled(finger->id);
  }
  forgetLiftedFingers();
}

// In the next frame, the finger is gone and the content begins to coast.
void ScrollView::onTouchEnded(Touch&) { schedule(&ScrollView::onFrame); }
void ScrollView::onTouchCancelled(Touch&) { schedule(&ScrollView::onFrame); }

// Ends all movement, so that the view is at rest when it is shown again. Doesn't call didScroll, because the objects
// that the content has shown may be gone.
void ScrollView::onExit() {
  Layer::onExit();
  fingers_.clear();
  const bool isAnimated = secondsToTarget_ > 0;
  content_->setPosition(limited(isAnimated ? targetOffset_ : offset()));
  stopScrolling();
}

}  // namespace engine
