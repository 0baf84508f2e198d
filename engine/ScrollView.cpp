#include "engine/ScrollView.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {
namespace {

// Multiplies the distance between the value and the range by the factor. Returns a value inside the range unchanged.
float scaleOutside(float value, float low, float high, float factor) {
  const float inside = std::clamp(value, low, high);
  return inside + (value - inside) * factor;
}

// Returns the offset after a finger has dragged the content. Past an end, the content moves half as far as the finger.
float draggedOffset(float offset, float fingerDistance, float low, float high) {
  constexpr float kResistance = 2;
  const float offsetWithoutResistance = scaleOutside(offset, low, high, kResistance) + fingerDistance;
  return scaleOutside(offsetWithoutResistance, low, high, 1 / kResistance);
}

// Lets the content move on along one axis. Friction slows the content down. If it lies past an end, a spring pulls it
// back.
void coastAlongAxis(float& offset, float& velocity, float low, float high, float dt) {
  // Rates of exponential decay, per second.
  constexpr float kFriction = 3;  // decay of the velocity
  constexpr float kFrictionPastEnd = 20;
  constexpr float kSpring = 10;  // decay of the distance past the end

  const bool isPastEnd = offset < low || offset > high;
  const float friction = isPastEnd ? kFrictionPastEnd : kFriction;
  const float remainingVelocity = std::exp(-friction * dt);              // fraction of the old velocity
  const float distance = velocity * (1 - remainingVelocity) / friction;  // integral of the falling velocity
  const float remainingPull = std::exp(-kSpring * dt);                   // fraction of the old distance past the end
  offset = scaleOutside(offset + distance, low, high, remainingPull);
  velocity *= remainingVelocity;
}

}  // namespace

ScrollView::ScrollView(Size window, const Ref<Node>& content) {
  Node::setSize(window);
  setContent(content);
  enableTouch(priority_);
}

// --- Content and window ---

void ScrollView::setContent(const Ref<Node>& content) {
  const bool isUnchanged = content_ && content_ == content;
  if (isUnchanged) return;
  if (content_) removeChild(content_.get());

  content_ = content;
  if (!content_) {
    content_ = Node::create();
    content_->setSize(size());
  }

  // The offset is the content's position, so this must be the position of its bottom-left corner.
  content_->setIgnoresAnchor(false);
  content_->setAnchor(0, 0);
  addChild(content_);
}

void ScrollView::setContentSize(Size size) {
  content_->setSize(size);
  applyOffset(limited(offset()));
}

void ScrollView::resizeContentKeepingPlace(Size size) {
  keepDistanceFrom(Corner::TopLeft, [&] { content_->setSize(size); });
  didScroll();
}

void ScrollView::keepDistanceFrom(Corner corner, const std::function<void()>& changeContent) {
  const Point oldCornerOffset = offsetShowing(corner);
  const Point oldValidOffset = limited(offset());
  const Point distancePastEnd = offset() - oldValidOffset;

  changeContent();

  // A content that was pulled past an end stays as far past it, so that it can still spring back.
  const Point change = offsetShowing(corner) - oldCornerOffset;
  content_->setPosition(limited(oldValidOffset + change) + distancePastEnd);
  targetOffset_ = limited(targetOffset_ + change);
}

void ScrollView::setSize(Size window) {
  Node::setSize(window);
  applyOffset(limited(offset()));
}

// --- Settings ---

void ScrollView::setTouchEnabled(bool on) {
  if (on == touchOn_) return;  // enabling touches again would interrupt a drag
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

// Returns the offset at which a corner of the content lies in the same corner of the window.
Point ScrollView::offsetShowing(Corner corner) const { return {0, corner == Corner::TopLeft ? minOffset().y : 0}; }

// Returns the nearest offset within the range. If the view scrolls only vertically, x stays as it is, and vice versa.
Point ScrollView::limited(Point offset) const {
  const Point low = minOffset();
  const Point high = maxOffset();
  if (direction_ != Direction::Vertical) offset.x = std::clamp(offset.x, low.x, high.x);
  if (direction_ != Direction::Horizontal) offset.y = std::clamp(offset.y, low.y, high.y);
  return offset;
}

// Moves the content without stopping other movements. The offset may lie outside the range.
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

void ScrollView::scrollToOffset(Point offset, float seconds) {
  if (seconds <= 0) return setOffset(offset);
  stopScrolling();
  targetOffset_ = limited(offset);
  secondsToTarget_ = seconds;
  schedule(&ScrollView::onFrame);
}

void ScrollView::stopScrolling() {
  velocity_ = {};
  contentSpeed_ = 0;
  secondsToTarget_ = 0;
}

void ScrollView::simulateDrag(Point start, Point distance) {
  const Ref<ScrollView> keptAlive(this);  // the delegate may remove the view
  constexpr int kNoFinger = -1;
  const auto touch = make<Touch>(kNoFinger, start);
  const bool oldBounces = bounces_;
  bounces_ = false;  // keeps the content within its range
  if (onTouchBegan(*touch)) {
    touch->location = start + distance;
    onTouchMoved(*touch);
    onTouchEnded(*touch);
  }
  touch->hasEnded = true;  // usually set by the dispatcher
  bounces_ = oldBounces;
}

// --- Movement, frame by frame ---

// Called every frame while a finger is on the view or the content moves.
void ScrollView::onFrame(float dt) {
  forgetLiftedFingers();
  if (!fingers_.empty()) {
    updateFingerVelocity(dt);
    return;
  }

  const Point oldOffset = offset();
  if (secondsToTarget_ > 0) {
    moveToTarget(dt);
  } else {
    coast(dt);
  }
  if (dt > 0) contentSpeed_ = (offset() - oldOffset).length() / dt;
}

// Updates the velocity with which the content will coast when the finger is lifted. This is an average over some
// frames, because the device reports the finger's position at another rate than frames are drawn.
void ScrollView::updateFingerVelocity(float dt) {
  constexpr float kShareOfNewFrame = 0.6f;
  constexpr float kShareOfOldFrames = 0.4f;
  if (dt > 0) {
    velocity_ = velocity_ * kShareOfOldFrames + draggedDistance_ * (kShareOfNewFrame / dt);
    contentSpeed_ = velocity_.length();
  }
  draggedDistance_ = {};
}

// Moves the content towards the target of scrollToOffset.
void ScrollView::moveToTarget(float dt) {
  if (secondsToTarget_ <= dt) {
    secondsToTarget_ = 0;
    applyOffset(targetOffset_);
    return;
  }
  const float fractionOfDistance = dt / secondsToTarget_;
  secondsToTarget_ -= dt;
  applyOffset(offset() + (targetOffset_ - offset()) * fractionOfDistance);
}

// Lets the content move on by itself after a drag, until it is at rest.
void ScrollView::coast(float dt) {
  const Point low = minOffset();
  const Point high = maxOffset();
  Point next = offset();
  if (direction_ != Direction::Vertical) coastAlongAxis(next.x, velocity_.x, low.x, high.x, dt);
  if (direction_ != Direction::Horizontal) coastAlongAxis(next.y, velocity_.y, low.y, high.y, dt);
  if (!bounces_) next = limited(next);

  constexpr float kInvisibleSpeed = 10;       // points per second
  constexpr float kInvisibleDistance = 0.5f;  // points
  const float distancePastEnd = (next - limited(next)).length();
  const bool isAtRest = velocity_.length() < kInvisibleSpeed && distancePastEnd < kInvisibleDistance;
  if (isAtRest) {
    velocity_ = {};
    unschedule(&ScrollView::onFrame);
    next = limited({std::round(next.x), std::round(next.y)});  // text is sharp on whole points
  }
  applyOffset(next);
}

// --- Touches ---

// Counts only the touches that haven't ended. Ended touches can stay in `fingers_` until the next frame.
int ScrollView::touchCount() const {
  return static_cast<int>(std::ranges::count_if(fingers_, [](const auto& finger) { return !finger->hasEnded; }));
}

void ScrollView::forgetLiftedFingers() {
  std::erase_if(fingers_, [](const auto& finger) { return finger->hasEnded; });
}

bool ScrollView::onTouchBegan(Touch& touch) {
  if (!isTouched(*this, touch)) return false;

  forgetLiftedFingers();
  const bool isFirstFinger = fingers_.empty();
  // The player can aim at something in a slowly moving content, so such a touch may be a tap.
  constexpr float kMaxSpeedForTaps = 60;  // points per second
  const bool isMovingFast = isScheduled(&ScrollView::onFrame) && contentSpeed_ > kMaxSpeedForTaps;
  hasStoppedMovement_ = isFirstFinger && isMovingFast;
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
    const bool isStillTap = (touch.location - touch.start).length() < kMaxTapDistance;
    if (isStillTap) return;
    beginDrag(touch);
  }
  const bool isDraggingFinger = !fingers_.empty() && fingers_.front() == &touch;
  if (!isDraggingFinger) return;
  secondsToTarget_ = 0;  // ends a movement that scrollToOffset has started during the touch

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

// Makes this finger the only one, and so the one that drags. Cancels the touches of all others, because the content
// moves away under them.
void ScrollView::beginDrag(Touch& touch) {
  isDragged_ = true;
  const auto fingers = fingers_;  // a copy, because the callbacks of cancelled touches can change the list
  for (const Ref<Touch>& finger : fingers) {
    if (finger != &touch && !finger->hasEnded) director().touches().cancelled(finger->id);
  }
  forgetLiftedFingers();
}

// After the end of a touch, onFrame lets the content coast.
void ScrollView::onTouchEnded(Touch&) { schedule(&ScrollView::onFrame); }
void ScrollView::onTouchCancelled(Touch&) { schedule(&ScrollView::onFrame); }

// Ends all movement, so that the view is at rest when it is shown again. Doesn't call didScroll, because the data that
// the content has shown may no longer exist.
void ScrollView::onExit() {
  Layer::onExit();
  fingers_.clear();
  const bool isAnimated = secondsToTarget_ > 0;
  content_->setPosition(limited(isAnimated ? targetOffset_ : offset()));
  stopScrolling();
}

}  // namespace engine
