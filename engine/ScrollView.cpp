#include "engine/ScrollView.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {
namespace {

constexpr float kSlack = 7;  // points that a finger may stray and still tap
constexpr float kRest = 10;  // points a second that nobody sees
constexpr float kSlow = 60;  // and that let one aim at what moves
// How quickly things fade, as the exponent of a second: the speed of a free content, the same past an end, and there
// the way that is left back to the end.
constexpr float kFriction = 3, kEndFriction = 20, kSpring = 10;

// Stretches what lies outside the range.
float stretch(float value, float low, float high, float by) {
  const float inside = std::clamp(value, low, high);
  return inside + (value - inside) * by;
}

// Past an end the content follows the finger half the way.
float drag(float offset, float distance, float low, float high) {
  return stretch(stretch(offset, low, high, 2) + distance, low, high, 0.5f);
}

void coastAlong(float& offset, float& speed, float low, float high, float dt) {
  const float friction = offset < low || offset > high ? kEndFriction : kFriction;
  const float kept = std::exp(-friction * dt);
  offset = stretch(offset + speed * (1 - kept) / friction, low, high, std::exp(-kSpring * dt));
  speed *= kept;
}

}  // namespace

ScrollView::ScrollView(Size window, const Ref<Node>& content) {
  Node::setSize(window);
  setContent(content);
  enableTouch(priority_);
}

void ScrollView::setContent(const Ref<Node>& content) {
  if (content_ && content_ == content) return;
  if (content_) removeChild(content_.get());
  content_ = content ? content : Node::create();
  if (!content) content_->setSize(size());
  content_->setIgnoresAnchor(false);
  content_->setAnchor(0, 0);
  addChild(content_);
}

void ScrollView::setContentSize(Size size) {
  content_->setSize(size);
  applyOffset(cut(offset()));
}

void ScrollView::resizeContent(Size size) {
  keepPlace(true, [&] { content_->setSize(size); });
  didScroll();
}

void ScrollView::keepPlace(bool fromTop, const std::function<void()>& change) {
  const auto start = [&] { return Point{0, fromTop ? minOffset().y : 0}; };
  const Point before = start(), place = cut(offset()), past = offset() - place;
  change();
  const Point moved = start() - before;
  content_->setPosition(cut(place + moved) + past);
  target_ = cut(target_ + moved);
}

void ScrollView::setSize(Size window) {
  Node::setSize(window);
  applyOffset(cut(offset()));
}

void ScrollView::setTouchOn(bool on) {
  if (std::exchange(touchOn_, on) == on) return;  // it keeps its turn among the others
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

Point ScrollView::minOffset() const {
  return {std::min(0.0f, size().width - contentSize().width), size().height - contentSize().height};
}
Point ScrollView::maxOffset() const { return {0, std::max(0.0f, size().height - contentSize().height)}; }

Point ScrollView::cut(Point offset) const {
  const Point low = minOffset(), high = maxOffset();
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

void ScrollView::stopScrolling() {
  speed_ = {};
  glide_ = pace_ = 0;
}

void ScrollView::setOffset(Point offset) {
  stopScrolling();
  applyOffset(cut(offset));
}

void ScrollView::setOffsetIn(Point offset, float seconds) {
  if (seconds <= 0) return setOffset(offset);
  stopScrolling();
  target_ = cut(offset);
  glide_ = seconds;
  schedule(&ScrollView::move);
}

void ScrollView::nudge(Point from, Point way) {
  const Ref<ScrollView> held(this);
  const auto touch = make<Touch>(-1, from);
  const bool bounced = std::exchange(bounces_, false);
  if (onTouchBegan(*touch)) {
    touch->location = from + way;
    onTouchMoved(*touch);
    onTouchEnded(*touch);
  }
  touch->isOver = true;
  bounces_ = bounced;
}

// A finger counts until everybody has heard of its end, even if the view was taken off the list in mid-drag and never
// hears of it.
int ScrollView::touchCount() const {
  return static_cast<int>(std::ranges::count_if(fingers_, [](const auto& finger) { return !finger->isOver; }));
}
void ScrollView::forgetLifted() {
  std::erase_if(fingers_, [](const auto& finger) { return finger->isOver; });
}

void ScrollView::move(float dt) {
  forgetLifted();
  const Point before = offset();
  if (!fingers_.empty()) {
    // Smoothed, since the reports of a finger do not keep step with the frames.
    if (dt > 0) speed_ = speed_ * 0.4f + dragged_ * (0.6f / dt);
    dragged_ = {};
  } else if (glide_ > dt) {
    const float part = dt / glide_;
    glide_ -= dt;
    applyOffset(offset() + (target_ - offset()) * part);
  } else if (glide_ > 0) {
    glide_ = 0;
    applyOffset(target_);
  } else {
    coast(dt);
  }
  if (dt > 0) pace_ = fingers_.empty() ? (offset() - before).length() / dt : speed_.length();
}

void ScrollView::coast(float dt) {
  const Point low = minOffset(), high = maxOffset();
  Point next = offset();
  if (direction_ != Direction::Vertical) coastAlong(next.x, speed_.x, low.x, high.x, dt);
  if (direction_ != Direction::Horizontal) coastAlong(next.y, speed_.y, low.y, high.y, dt);
  if (!bounces_) next = cut(next);
  if (speed_.length() < kRest && (next - cut(next)).length() < 0.5f) {
    speed_ = {};
    unschedule(&ScrollView::move);
    next = cut({std::round(next.x), std::round(next.y)});  // on whole points, where text is crisp
  }
  applyOffset(next);
}

bool ScrollView::onTouchBegan(Touch& touch) {
  if (!isTouched(*this, touch)) return false;
  forgetLifted();
  stopped_ = fingers_.empty() && isScheduled(&ScrollView::move) && pace_ > kSlow;
  if (fingers_.empty()) {
    stopScrolling();
    moved_ = false;
    dragged_ = {};
    schedule(&ScrollView::move);
  }
  fingers_.emplace_back(&touch);
  return true;
}

void ScrollView::onTouchMoved(Touch& touch) {
  if (!moved_) {
    if ((touch.location - touch.start).length() < kSlack) return;
    takeOver(touch);
  }
  if (fingers_.empty() || fingers_.front() != &touch) return;
  glide_ = 0;

  const Point low = minOffset(), high = maxOffset();
  const Point distance = toNodeSpace(touch.location) - toNodeSpace(touch.previous);
  Point next = offset();
  if (direction_ != Direction::Vertical) {
    next.x = drag(next.x, distance.x, low.x, high.x);
    dragged_.x += distance.x;
  }
  if (direction_ != Direction::Horizontal) {
    next.y = drag(next.y, distance.y, low.y, high.y);
    dragged_.y += distance.y;
  }
  applyOffset(bounces_ ? next : cut(next));
}

// What the other fingers are on moves away under them.
void ScrollView::takeOver(Touch& touch) {
  moved_ = true;
  for (const auto fingers = fingers_; const Ref<Touch>& finger : fingers) {
    if (finger != &touch && !finger->isOver) director().touches().cancelled(finger->id);
  }
  forgetLifted();
}

// The next move lets the content go.
void ScrollView::onTouchEnded(Touch&) { schedule(&ScrollView::move); }
void ScrollView::onTouchCancelled(Touch&) { schedule(&ScrollView::move); }

void ScrollView::onExit() {
  Layer::onExit();
  // What was under way ends now: the next time the view must not be found in mid-movement. Nobody is told, since what
  // it has shown may be gone.
  fingers_.clear();
  content_->setPosition(cut(glide_ > 0 ? target_ : offset()));
  stopScrolling();
}

TableView::TableView(TableDataSource* source, Size window, const Ref<Node>& content)
    : ScrollView(window, content), source_(source) {
  setDirection(Direction::Vertical);
}

void TableView::setTableDelegate(TableDelegate* delegate) {
  tableDelegate_ = delegate;
  setDelegate(delegate);
}

void TableView::layOut() {
  touched_ = -1;
  while (!live_.empty()) {
    handBack(live_.begin()->first);
  }
  const int count = source_ ? source_->numberOfCellsInTableView(this) : 0;
  ends_.clear();
  for (int i = 0; i < count; ++i) {
    ends_.push_back(whole() + length(source_->tableCellSizeForIndex(this, i)));
  }
  content()->setSize(isHorizontal() ? Size{whole(), size().height} : Size{size().width, whole()});
}

void TableView::reloadData() {
  stopScrolling();
  layOut();
  content()->setPosition(0, isHorizontal() ? 0 : minOffset().y);
  showCells();
  didScroll();
}

void TableView::reloadKeepingPlace() {
  keepPlace(fromTop(), [this] { layOut(); });
  showCells();
  didScroll();
}

void TableView::didScroll() {
  showCells();
  ScrollView::didScroll();
}

void TableView::showCells() {
  if (!source_) return;
  // The window's ends, counted from the first cell's start.
  const float low = -(isHorizontal() ? offset().x : offset().y), high = low + length(size());
  const float from = fromTop() ? whole() - high : low, to = fromTop() ? whole() - low : high;
  const auto first = static_cast<int>(std::ranges::upper_bound(ends_, from) - ends_.begin());
  const auto last = static_cast<int>(std::ranges::lower_bound(ends_, to) - ends_.begin());

  std::vector<int> gone;
  for (const auto& [index, cell] : live_) {
    if (index < first || index > last) gone.push_back(index);
  }
  for (const int index : gone) {
    handBack(index);
  }

  for (int i = first; i <= last && i < static_cast<int>(ends_.size()); ++i) {
    if (live_.contains(i)) continue;
    const Ref<TableCell> cell = source_->tableCellAtIndex(this, i);
    if (!cell) continue;
    cell->index_ = i;
    cell->setSize(source_->tableCellSizeForIndex(this, i));
    cell->setPosition(offsetOf(i));
    live_[i] = cell;
    content()->addChild(cell);
  }
  // A source that never uses cells again must not pile them up.
  if (spare_.size() > live_.size()) spare_.resize(live_.size());
}

void TableView::handBack(int index) {
  const auto entry = live_.extract(index);
  if (entry.empty()) return;
  entry.mapped()->removeFromParent();
  spare_.push_back(entry.mapped());
}

TableCell* TableView::cell(int index) const {
  const auto found = live_.find(index);
  return found == live_.end() ? nullptr : found->second.get();
}

Ref<TableCell> TableView::reusableCell() {
  if (spare_.empty()) return nullptr;
  Ref<TableCell> cell = std::move(spare_.back());
  spare_.pop_back();
  return cell;
}

int TableView::indexAt(Point inContent) const {
  const float along = isHorizontal() ? inContent.x : inContent.y;
  const float length = fromTop() ? whole() - along : along;
  if (length < 0 || length >= whole()) return -1;
  return static_cast<int>(std::ranges::upper_bound(ends_, length) - ends_.begin());
}

Point TableView::offsetOf(int index) const {
  if (index < 0 || index >= static_cast<int>(ends_.size())) return {};
  const float start = index == 0 ? 0 : ends_[static_cast<size_t>(index - 1)];
  if (isHorizontal()) return {start, 0};
  return {0, fromTop() ? whole() - ends_[static_cast<size_t>(index)] : start};
}

bool TableView::onTouchBegan(Touch& touch) {
  if (!ScrollView::onTouchBegan(touch)) return false;
  touched_ = touchCount() == 1 ? indexAt(content()->toNodeSpace(touch.location)) : -1;
  TableCell* cell = touchedCell();
  if (cell && tableDelegate_) tableDelegate_->tableCellTouchBegan(this, cell);
  return true;
}

bool TableView::isTap(const Touch& touch) const {
  return touchCount() == 1 && !hasStopped() && !isInDraggedList(*this) &&
         (touch.location - touch.start).length() < kSlack;
}

void TableView::onTouchEnded(Touch& touch) {
  // What a button in a cell answers is no tap on the cell.
  const bool tapped = isTap(touch) && !director().touches().isTakenInside(touch, *this);
  ScrollView::onTouchEnded(touch);
  if (tableDelegate_) tableDelegate_->tableTouchEnded(this);
  // Last, since many a tap closes the screen that is the delegate.
  TableCell* cell = tapped ? touchedCell() : nullptr;
  if (cell && tableDelegate_) tableDelegate_->tableCellTouched(this, cell);
}

void TableView::onTouchCancelled(Touch& touch) {
  ScrollView::onTouchCancelled(touch);
  if (tableDelegate_) tableDelegate_->tableTouchEnded(this);
}

}  // namespace engine
