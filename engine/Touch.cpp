#include "engine/Touch.h"

#include <algorithm>

#include "engine/Node.h"

namespace engine {

void TouchDispatcher::add(Node* node, int priority, bool swallows) {
  remove(node);
  node->registered_ = true;
  const auto place = std::ranges::lower_bound(entries_, priority, {}, &Entry::priority);
  entries_.insert(place, {node, priority, swallows});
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
  if (found == entries_.end() || found->priority == priority) return;
  Entry entry = *found;
  entry.priority = priority;
  entries_.erase(found);  // not through remove: a touch under way stays claimed
  entries_.insert(std::ranges::lower_bound(entries_, priority, {}, &Entry::priority), entry);
}

void TouchDispatcher::setEnabled(bool enabled) {
  if (!enabled) cancelAll();
  enabled_ = enabled;
}

TouchDispatcher::Finger* TouchDispatcher::finger(int id) {
  const auto found = std::ranges::find(fingers_, id, [](const Finger& f) { return f.touch->id; });
  return found == fingers_.end() ? nullptr : &*found;
}

void TouchDispatcher::began(int id, Point location) {
  if (!enabled_) return;
  cancelled(id);  // the platform lost the end of the last one
  const auto touch = make<Touch>(id, location);
  fingers_.push_back({touch, {}});
  for (const auto entries = entries_; const Entry& entry : entries) {
    if (!has(entry.node)) continue;
    const Ref<Node> held(entry.node);
    if (!held->onTouchBegan(*touch)) continue;
    Finger* current = finger(id);
    if (!current || current->touch != touch) return;  // the handler switched touches off
    if (has(entry.node)) current->claimers.push_back(entry.node);
    if (entry.swallows) return;
  }
}

void TouchDispatcher::tellClaimers(int id, Point location, bool last, void (Node::*method)(Touch&)) {
  Finger* current = finger(id);
  if (!current) return;
  const Ref<Touch> touch = current->touch;
  touch->previous = touch->location;
  touch->location = location;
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

void TouchDispatcher::moved(int id, Point location) { tellClaimers(id, location, false, &Node::onTouchMoved); }
void TouchDispatcher::ended(int id, Point location) { tellClaimers(id, location, true, &Node::onTouchEnded); }
void TouchDispatcher::cancelled(int id) {
  if (Finger* current = finger(id)) tellClaimers(id, current->touch->location, true, &Node::onTouchCancelled);
}

void TouchDispatcher::cancelAll() {
  std::vector<int> ids;
  for (const Finger& f : fingers_)
    ids.push_back(f.touch->id);
  for (const int id : ids)
    cancelled(id);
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

void KeyDispatcher::back() { tell(&Node::onKeyBack); }
void KeyDispatcher::menu() { tell(&Node::onKeyMenu); }

}  // namespace engine
