#include "engine/Node.h"

#include <algorithm>
#include <numbers>

#include "engine/Director.h"

namespace engine {

Node::~Node() {
  for (const Ref<Node>& child : children_) {
    child->parent_ = nullptr;
  }
}

bool Node::isShown() const {
  if (!running_) return false;
  for (const Node* node = this; node; node = node->parent_) {
    if (!node->visible_) return false;
  }
  return true;
}

void Node::addChild(const Ref<Node>& child, int z) {
  if (!child || child == this) return;
  if (child->parent_) child->removeFromParent(CleanUp::No);
  child->z_ = z;
  static unsigned arrivals = 0;
  child->arrival_ = ++arrivals;
  child->parent_ = this;
  children_.push_back(child);
  unsorted_ = true;
  if (running_) child->onEnter();
}

void Node::addChild(const Ref<Node>& child, int z, int tag) {
  if (child) child->setTag(tag);
  addChild(child, z);
}

void Node::setZ(int z) {
  if (z == z_) return;
  z_ = z;
  if (parent_) parent_->unsorted_ = true;
}

const std::vector<Ref<Node>>& Node::children() const {
  if (unsorted_) {
    unsorted_ = false;
    std::ranges::sort(children_, [](const Ref<Node>& a, const Ref<Node>& b) {
      return a->z_ != b->z_ ? a->z_ < b->z_ : a->arrival_ < b->arrival_;
    });
  }
  return children_;
}

Node* Node::childByTag(int tag) const {
  const auto found = std::ranges::find(children(), tag, [](const Ref<Node>& child) { return child->tag_; });
  return found == children_.end() ? nullptr : found->get();
}

Node* Node::find(const std::string& name) const {
  if (name_ == name) return const_cast<Node*>(this);
  for (const Ref<Node>& child : children()) {
    if (Node* found = child->find(name)) return found;
  }
  return nullptr;
}

void Node::removeFromParent(CleanUp cleanUp) {
  if (parent_) parent_->removeChild(this, cleanUp);
}

void Node::removeChild(Node* child, CleanUp cleanUp) {
  const auto found = std::ranges::find(children_, child, [](const Ref<Node>& c) { return c.get(); });
  if (found == children_.end()) return;
  const Ref<Node> held = *found;
  if (held->running_) held->onExit();
  if (cleanUp == CleanUp::Yes) held->cleanUp();
  // Looked up again: the exit may have changed the list, or taken the child out itself.
  if (std::erase(children_, held) > 0) held->parent_ = nullptr;
}

void Node::removeChildByTag(int tag, CleanUp cleanUp) {
  if (Node* child = childByTag(tag)) removeChild(child, cleanUp);
}

void Node::removeAllChildren(CleanUp cleanUp) {
  for (const auto children = children_; const Ref<Node>& child : children) {
    removeChild(child.get(), cleanUp);
  }
}

void Node::cleanUp() {
  stopAllActions();
  unscheduleAll();
  for (const auto children = children_; const Ref<Node>& child : children) {
    child->cleanUp();
  }
}

const Transform& Node::toParent() const {
  if (!transformChanged_) return transform_;
  transformChanged_ = false;
  float cosine = 1, sine = 0;
  if (rotation_ != 0) {
    const float radians = rotation_ * std::numbers::pi_v<float> / 180;
    cosine = std::cos(radians);
    sine = std::sin(radians);
  }
  const Point pivot{anchor_.x * size_.width, anchor_.y * size_.height};
  transform_ = {cosine * scaleX_, -sine * scaleX_, sine * scaleY_, cosine * scaleY_, 0, 0};
  const Point shift = (ignoresAnchor_ ? position_ + pivot : position_) - transform_.apply(pivot);
  transform_.tx = shift.x;
  transform_.ty = shift.y;
  return transform_;
}

Transform Node::toWorld() const {
  Transform result = toParent();
  for (const Node* node = parent_; node; node = node->parent_) {
    result = result.then(node->toParent());
  }
  return result;
}

Rect Node::boundingBox() const { return toParent().apply(Rect{{}, size_}); }

void Node::onEnter() {
  if (running_) return;
  running_ = true;
  director().scheduler().resume(this);
  for (const auto children = this->children(); const Ref<Node>& child : children) {
    if (child->parent_ == this && !child->running_) child->onEnter();
  }
}

void Node::onExit() {
  if (!running_) return;
  running_ = false;
  director().scheduler().pause(this);
  for (const auto children = this->children(); const Ref<Node>& child : children) {
    if (child->running_) child->onExit();
  }
}

void Node::run(const Ref<Action>& action) { director().actions().run(this, action); }
void Node::stopAllActions() { director().actions().stopAll(this); }
int Node::runningActions() const { return director().actions().running(this); }

void Node::schedule(const TimerKey& key, Scheduler::Callback callback, Timing timing) {
  director().scheduler().schedule(this, key, std::move(callback), timing);
  if (!running_) director().scheduler().pause(this);
}
void Node::unschedule(const TimerKey& key) { director().scheduler().unschedule(this, key); }
bool Node::isScheduled(const TimerKey& key) const { return director().scheduler().isScheduled(this, key); }
void Node::unscheduleAll() { director().scheduler().unscheduleAll(this); }

void Node::scheduleUpdate(int priority) {
  director().scheduler().scheduleUpdate(this, priority, [this](float dt) { update(dt); });
  if (!running_) director().scheduler().pause(this);
}

void Node::visit(Renderer& renderer, const Transform& parentToWorld) {
  if (!visible_) return;
  const Transform toWorld = toParent().then(parentToWorld);
  if (toWorld.isFlat()) return;  // folded away
  const bool clips = clipsChildren();
  if (clips) renderer.pushClip(toWorld.apply(Rect{{}, size_}));
  const auto& nodes = children();
  size_t next = 0;
  while (next < nodes.size() && nodes[next]->z_ < 0) {
    nodes[next++]->visit(renderer, toWorld);
  }
  draw(renderer, toWorld);
  while (next < nodes.size()) {
    nodes[next++]->visit(renderer, toWorld);
  }
  if (clips) renderer.popClip();
}

Layer::Layer() {
  ignoresAnchor_ = true;
  setAnchor(0.5f, 0.5f);
  setSize(director().view().design());
}

void Layer::enableTouch(int priority, bool swallows) {
  touchEnabled_ = true;
  touchPriority_ = priority;
  swallows_ = swallows;
  if (isRunning()) director().touches().add(this, priority, swallows);
}

void Layer::disableTouch() {
  touchEnabled_ = false;
  director().touches().remove(this);
}

void Layer::onEnter() {
  if (isRunning()) return;
  // Ahead of the children, which are then asked first among equals.
  if (touchEnabled_) director().touches().add(this, touchPriority_, swallows_);
  Node::onEnter();
}

void Layer::onExit() {
  if (touchEnabled_) director().touches().remove(this);
  Node::onExit();
}

}  // namespace engine
