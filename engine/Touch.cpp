#include "engine/Touch.h"

#include <algorithm>
#include <ranges>

#include "engine/Director.h"
#include "engine/Node.h"
#include "engine/TextInput.h"

namespace engine {
namespace {

// Limits between two taps of the same series.
constexpr float kMaxSecondsBetweenTaps = 0.3f;
constexpr float kMaxPointsBetweenTaps = 40;  // about a fingertip's width

// Seconds after which players have noticed a change, even if they never stop tapping. From then on, their taps have an
// effect again.
constexpr float kSecondsToNoticeChange = 3;

}  // namespace

// --- Registration ---

void TouchDispatcher::add(Node* node, int priority, bool swallows) {
  remove(node);
  node->wasRegistered_ = true;
  registrations_.push_back({node, priority, swallows});
}

void TouchDispatcher::remove(Node* node) { forget(node); }

void TouchDispatcher::forget(const Object* node) {
  std::erase_if(registrations_, [&](const Registration& registration) { return registration.node == node; });
  for (Finger& finger : fingers_) {
    std::erase_if(finger.claimers, [&](const Node* claimer) { return claimer == node; });
  }
}

bool TouchDispatcher::has(const Node* node) const {
  return std::ranges::find(registrations_, node, &Registration::node) != registrations_.end();
}

void TouchDispatcher::setPriority(Node* node, int priority) {
  const auto found = std::ranges::find(registrations_, node, &Registration::node);
  if (found != registrations_.end()) found->priority = priority;
}

// --- Order of the nodes ---

std::vector<TouchDispatcher::Registration> TouchDispatcher::sortedRegistrations() const {
  std::vector<Registration> outsideScene;
  for (const Registration& registration : registrations_) {
    if (!registration.node->isRunning()) outsideScene.push_back(registration);
  }

  std::vector<Registration> inScene;
  if (const Node* scene = director().scene()) appendSubtree(*scene, std::nullopt, inScene);

  std::ranges::stable_sort(outsideScene, {}, &Registration::priority);
  std::ranges::stable_sort(inScene, {}, &Registration::priority);

  std::vector<Registration> order = std::move(outsideScene);
  order.insert(order.end(), inScene.begin(), inScene.end());
  return order;
}

// Appends the registered nodes of a subtree, in the order in which TouchDispatcher asks nodes with equal priorities.
// `inheritedPriority` is the priority of the swallowing node around the subtree, if there is one.
void TouchDispatcher::appendSubtree(const Node& node, std::optional<int> inheritedPriority,
                                    std::vector<Registration>& order) const {
  if (!node.isVisible()) return;

  const auto found = std::ranges::find(registrations_, &node, &Registration::node);
  if (found == registrations_.end()) {
    appendChildren(node, inheritedPriority, order);
    return;
  }

  Registration registration = *found;
  registration.priority = inheritedPriority.value_or(registration.priority);
  if (registration.swallows) {
    appendChildren(node, registration.priority, order);
    order.push_back(registration);
  } else {
    order.push_back(registration);
    appendChildren(node, inheritedPriority, order);
  }
}

void TouchDispatcher::appendChildren(const Node& node, std::optional<int> inheritedPriority,
                                     std::vector<Registration>& order) const {
  for (const Ref<Node>& child : std::views::reverse(node.children())) {
    appendSubtree(*child, inheritedPriority, order);
  }
}

// --- Touches ---

TouchDispatcher::Finger* TouchDispatcher::findFinger(int id) {
  const auto found = std::ranges::find(fingers_, id, [](const Finger& finger) { return finger.touch->id; });
  return found == fingers_.end() ? nullptr : &*found;
}

void TouchDispatcher::began(int id, Point location) {
  // The platform may not have reported the end of the last touch with this id.
  cancelled(id);
  const auto touch = make<Touch>(id, location);
  fingers_.push_back({.touch = touch, .motionlessPoint = location});

  const bool isRepeated = isRepeatedTap(location);
  const bool isFirstSinceChange = secondsSinceChange_.has_value();
  const bool isChangeUnnoticed = isFirstSinceChange && *secondsSinceChange_ < kSecondsToNoticeChange;
  // An ignored tap leaves secondsSinceChange_ as it is, so that the next taps of the series are ignored, too.
  if (isRepeated && isChangeUnnoticed) return;

  const bool beginsNewSeries = !isRepeated || isFirstSinceChange;
  if (beginsNewSeries) seriesButton_.reset();
  secondsSinceChange_.reset();
  askNodes(*touch);
}

// Asks one node after the other whether it claims a new touch, until a node swallows the touch.
void TouchDispatcher::askNodes(Touch& touch) {
  for (const Registration& registration : sortedRegistrations()) {
    // The nodes that were asked before can have removed this one.
    if (!has(registration.node)) continue;

    const Ref<Node> node(registration.node);
    const bool isClaimed = node->onTouchBegan(touch);
    if (!isClaimed) continue;

    // onTouchBegan can have cancelled the touch, or removed its own node.
    Finger* finger = findFinger(touch.id);
    const bool wasCancelled = !finger || finger->touch != &touch;
    if (wasCancelled) return;
    if (has(registration.node)) {
      finger->claimers.push_back(registration.node);
      finger->isSwallowed = registration.swallows;
    }
    if (registration.swallows) return;
  }
}

void TouchDispatcher::moved(int id, Point location) {
  Finger* finger = findFinger(id);
  const bool hasMoved = finger && (location - finger->motionlessPoint).length() > kMotionlessDistance;
  if (hasMoved) {
    finger->motionlessPoint = location;
    finger->secondsMotionless = 0;
  }
  notifyClaimers(id, location, &Node::onTouchMoved);
}

void TouchDispatcher::ended(int id, Point location) {
  const Finger* finger = findFinger(id);
  const bool wasDrag = finger && (location - finger->touch->start).length() > kMotionlessDistance;
  if (wasDrag) seriesButton_.reset();  // a drag ends the series

  finish(id, location, &Node::onTouchEnded);
  lastTapLocation_ = location;
  secondsSinceLastTap_ = 0;
}

void TouchDispatcher::cancelled(int id) {
  const Finger* finger = findFinger(id);
  if (finger) finish(id, finger->touch->location, &Node::onTouchCancelled);
}

void TouchDispatcher::cancelAll() {
  // cancelled() removes fingers from the list, so the ids are copied first.
  std::vector<int> ids;
  for (const Finger& finger : fingers_) {
    ids.push_back(finger.touch->id);
  }
  for (const int id : ids) {
    cancelled(id);
  }
}

// Moves the touch to the location and calls the handler of each claimer.
void TouchDispatcher::notifyClaimers(int id, Point location, Handler handler) {
  Finger* finger = findFinger(id);
  if (!finger) return;

  const Ref<Touch> touch = finger->touch;
  touch->previous = touch->location;
  touch->location = location;

  for (const auto claimers = finger->claimers; Node* const claimer : claimers) {
    // The handlers that were called before can have ended the touch, or removed this claimer.
    finger = findFinger(id);
    const bool isStillClaimer = finger && std::ranges::find(finger->claimers, claimer) != finger->claimers.end();
    if (!isStillClaimer) continue;

    const Ref<Node> keepsAlive(claimer);
    (claimer->*handler)(*touch);
  }
}

// Notifies the claimers of the end of the touch, and forgets the finger.
void TouchDispatcher::finish(int id, Point location, Handler handler) {
  Finger* finger = findFinger(id);
  if (!finger) return;

  const Ref<Touch> touch = finger->touch;
  finger->isLifted = true;
  notifyClaimers(id, location, handler);

  touch->hasEnded = true;
  std::erase_if(fingers_, [&](const Finger& other) { return other.touch == touch; });
}

void TouchDispatcher::step(float dt) {
  secondsSinceLastTap_ += dt;
  if (secondsSinceChange_) *secondsSinceChange_ += dt;
  for (Finger& finger : fingers_) {
    finger.secondsMotionless += dt;
  }
}

// --- Questions about fingers and taps ---

bool TouchDispatcher::hasActiveFinger() const {
  return std::ranges::any_of(fingers_, [](const Finger& finger) {
    const bool isResting = finger.secondsMotionless >= kSecondsUntilResting;
    return !finger.isLifted && !isResting;
  });
}

bool TouchDispatcher::delaysRefresh() const {
  for (const Finger& finger : fingers_) {
    if (finger.isLifted) continue;
    for (const Node* claimer : finger.claimers) {
      if (finger.secondsMotionless < claimer->maxRefreshDelay()) return true;
    }
  }
  return false;
}

bool TouchDispatcher::isSwallowedInside(const Touch& touch, const Node& node) const {
  const auto finger = std::ranges::find(fingers_, &touch, [](const Finger& other) { return other.touch.get(); });
  const bool isSwallowed = finger != fingers_.end() && finger->isSwallowed && !finger->claimers.empty();
  if (!isSwallowed) return false;

  const Node* swallower = finger->claimers.back();
  for (const Node* ancestor = swallower->parent(); ancestor; ancestor = ancestor->parent()) {
    if (ancestor == &node) return true;
  }
  return false;
}

bool TouchDispatcher::isRepeatedTap(Point location) const {
  const bool isSoonAfterTap = secondsSinceLastTap_ < kMaxSecondsBetweenTaps;
  const bool isSoonAfterChange = secondsSinceChange_ && *secondsSinceChange_ < kMaxSecondsBetweenTaps;
  const bool isAtSamePlace = (location - lastTapLocation_).length() < kMaxPointsBetweenTaps;
  return isAtSamePlace && (isSoonAfterTap || isSoonAfterChange);
}

bool TouchDispatcher::joinTapSeries(const std::string& button) {
  if (!seriesButton_) seriesButton_ = button;
  return seriesButton_ == button;
}

// --- Keys ---

void KeyDispatcher::add(Node* node) {
  remove(node);
  node->wasRegistered_ = true;
  nodes_.insert(nodes_.begin(), node);
}

void KeyDispatcher::remove(Node* node) { forget(node); }

void KeyDispatcher::forget(const Object* node) {
  std::erase_if(nodes_, [&](const Node* registered) { return registered == node; });
}

void KeyDispatcher::back() {
  if (TextReceiver* receiver = keyboard::receiver()) {
    receiver->detach();  // closes the on-screen keyboard
  } else {
    dispatch(&Node::onKeyBack);
  }
}

void KeyDispatcher::menu() { dispatch(&Node::onKeyMenu); }

void KeyDispatcher::dispatch(bool (Node::*handler)()) {
  for (const auto nodes = nodes_; Node* const node : nodes) {
    // The handlers that were called before can have removed this node.
    const bool isStillRegistered = std::ranges::find(nodes_, node) != nodes_.end();
    if (!isStillRegistered) continue;

    const Ref<Node> keepsAlive(node);
    const bool isHandled = (node->*handler)();
    if (isHandled) return;
  }
}

}  // namespace engine
