#include "engine/Touch.h"

#include <algorithm>
#include <ranges>

#include "engine/Director.h"
#include "engine/Node.h"
#include "engine/TextInput.h"

namespace engine {
namespace {

constexpr float kDoubleTap = 0.3f;   // seconds from one tap to the next
constexpr float kFingertip = 40;     // points between them
constexpr float kLongestSeries = 3;  // seconds in which people notice that they tap on something else

}  // namespace

void TouchDispatcher::add(Node* node, int priority, bool swallows) {
  remove(node);
  node->registered_ = true;
  entries_.push_back({node, priority, swallows});
}

void TouchDispatcher::remove(Node* node) { forget(node); }

void TouchDispatcher::forget(const Object* node) {
  std::erase_if(entries_, [&](const Entry& entry) { return entry.node == node; });
  for (Finger& finger : fingers_) {
    std::erase_if(finger.claimers, [&](const Node* claimer) { return claimer == node; });
  }
}

bool TouchDispatcher::has(const Node* node) const {
  return std::ranges::find(entries_, node, &Entry::node) != entries_.end();
}

void TouchDispatcher::setPriority(Node* node, int priority) {
  const auto found = std::ranges::find(entries_, node, &Entry::node);
  if (found != entries_.end()) found->priority = priority;
}

std::vector<TouchDispatcher::Entry> TouchDispatcher::inOrder() const {
  std::vector<Entry> offStage, onStage;
  for (const Entry& entry : entries_) {
    if (!entry.node->isRunning()) offStage.push_back(entry);
  }
  const auto collect = [&](const auto& self, const Node& node, const Entry* around) -> void {
    if (!node.isVisible()) return;
    const auto found = std::ranges::find(entries_, &node, &Entry::node);
    const bool listens = found != entries_.end(), swallows = listens && found->swallows;
    Entry entry = listens ? *found : Entry{};
    if (around) entry.priority = around->priority;
    if (listens && !swallows) onStage.push_back(entry);
    for (const auto& children = node.children(); const Ref<Node>& child : std::views::reverse(children)) {
      self(self, *child, swallows ? &entry : around);
    }
    if (swallows) onStage.push_back(entry);
  };
  if (const Node* scene = director().scene()) collect(collect, *scene, nullptr);
  std::ranges::stable_sort(onStage, {}, &Entry::priority);
  std::ranges::stable_sort(offStage, {}, &Entry::priority);
  offStage.insert(offStage.end(), onStage.begin(), onStage.end());
  return offStage;
}

bool TouchDispatcher::isDown() const {
  return std::ranges::any_of(fingers_, [](const Finger& f) { return !f.isLifted && f.rested < kResting; });
}

bool TouchDispatcher::isHolding() const {
  return std::ranges::any_of(fingers_, [](const Finger& finger) {
    const auto holds = [&](const Node* claimer) { return finger.rested < claimer->holdsFor(); };
    return !finger.isLifted && std::ranges::any_of(finger.claimers, holds);
  });
}

bool TouchDispatcher::isRepeatedTap(Point location) const {
  return std::min(sinceLifted_, groundAge_) < kDoubleTap && (location - lifted_).length() < kFingertip;
}

bool TouchDispatcher::isMeantFor(const std::string& button) {
  if (!meant_) meant_ = button;
  return meant_ == button;
}

void TouchDispatcher::step(float dt) {
  groundAge_ += dt;
  sinceLifted_ += dt;
  for (Finger& finger : fingers_) {
    finger.rested += dt;
  }
}

bool TouchDispatcher::isTakenInside(const Touch& touch, const Node& node) const {
  const auto found = std::ranges::find(fingers_, &touch, [](const Finger& finger) { return finger.touch.get(); });
  if (found == fingers_.end() || !found->swallowed || found->claimers.empty()) return false;
  const Node* taker = found->claimers.back();
  while (taker && taker != &node) {
    taker = taker->parent();
  }
  return taker && found->claimers.back() != &node;
}

TouchDispatcher::Finger* TouchDispatcher::finger(int id) {
  const auto found = std::ranges::find(fingers_, id, [](const Finger& f) { return f.touch->id; });
  return found == fingers_.end() ? nullptr : &*found;
}

void TouchDispatcher::began(int id, Point location) {
  cancelled(id);  // the platform lost the end of the last one
  const auto touch = make<Touch>(id, location);
  fingers_.push_back({.touch = touch, .place = location});
  const bool goesOn = isRepeatedTap(location);
  if (goesOn && groundAge_ < kLongestSeries) return;
  if (!goesOn || groundAge_ < kOld) meant_.reset();
  groundAge_ = kOld;
  for (const auto entries = inOrder(); const Entry& entry : entries) {
    if (!has(entry.node)) continue;
    const Ref<Node> held(entry.node);
    if (!held->onTouchBegan(*touch)) continue;
    Finger* current = finger(id);
    if (!current || current->touch != touch) return;  // the handler switched touches off
    if (has(entry.node)) {
      current->claimers.push_back(entry.node);
      current->swallowed = entry.swallows;
    }
    if (entry.swallows) return;
  }
}

void TouchDispatcher::tellClaimers(int id, Point location, bool last, void (Node::*method)(Touch&)) {
  Finger* current = finger(id);
  if (!current) return;
  const Ref<Touch> touch = current->touch;
  touch->previous = touch->location;
  touch->location = location;
  current->isLifted = last;
  for (const auto claimers = current->claimers; Node * claimer : claimers) {
    current = finger(id);
    if (!current || std::ranges::find(current->claimers, claimer) == current->claimers.end()) continue;
    const Ref<Node> held(claimer);
    (held.get()->*method)(*touch);
  }
  if (!last) return;
  touch->isOver = true;
  std::erase_if(fingers_, [&](const Finger& f) { return f.touch == touch; });
}

void TouchDispatcher::moved(int id, Point location) {
  if (Finger* current = finger(id); current && (location - current->place).length() > kTremble) {
    current->place = location;
    current->rested = 0;
  }
  tellClaimers(id, location, false, &Node::onTouchMoved);
}

void TouchDispatcher::ended(int id, Point location) {
  // After a drag a new series begins.
  if (const Finger* current = finger(id); current && (location - current->touch->start).length() > kTremble) {
    meant_.reset();
  }
  tellClaimers(id, location, true, &Node::onTouchEnded);
  lifted_ = location;
  sinceLifted_ = 0;
}

void TouchDispatcher::cancelled(int id) {
  if (Finger* current = finger(id)) tellClaimers(id, current->touch->location, true, &Node::onTouchCancelled);
}

void TouchDispatcher::cancelAll() {
  std::vector<int> ids;
  for (const Finger& f : fingers_) {
    ids.push_back(f.touch->id);
  }
  for (const int id : ids) {
    cancelled(id);
  }
}

void KeyDispatcher::add(Node* node) {
  remove(node);
  node->registered_ = true;
  nodes_.insert(nodes_.begin(), node);
}

void KeyDispatcher::remove(Node* node) { forget(node); }
void KeyDispatcher::forget(const Object* node) {
  std::erase_if(nodes_, [&](const Node* entry) { return entry == node; });
}

void KeyDispatcher::tell(bool (Node::*method)()) {
  for (const auto nodes = nodes_; Node * node : nodes) {
    if (std::ranges::find(nodes_, node) == nodes_.end()) continue;
    const Ref<Node> held(node);
    if ((node->*method)()) return;
  }
}

void KeyDispatcher::back() {
  TextReceiver* typing = keyboard::receiver();
  typing ? typing->detach() : tell(&Node::onKeyBack);
}
void KeyDispatcher::menu() { tell(&Node::onKeyMenu); }

}  // namespace engine
