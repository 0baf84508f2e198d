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

// --- Tree ---

void Node::addChild(const Ref<Node>& child, int z) {
  if (!child || child == this) return;
  child->removeFromParent(CleanUp::No);

  static unsigned lastAdditionNumber = 0;
  ++lastAdditionNumber;
  child->additionNumber_ = lastAdditionNumber;
  child->z_ = z;
  child->parent_ = this;
  children_.push_back(child);
  mustSortChildren_ = true;
  if (running_) child->onEnter();
}

void Node::addChild(const Ref<Node>& child, int z, int tag) {
  if (child) child->setTag(tag);
  addChild(child, z);
}

void Node::setZ(int z) {
  if (z == z_) return;
  z_ = z;
  if (parent_) parent_->mustSortChildren_ = true;
}

void Node::removeFromParent(CleanUp cleanUp) {
  if (parent_) parent_->removeChild(this, cleanUp);
}

void Node::removeChild(Node* child, CleanUp cleanUp) {
  const auto found = std::ranges::find(children_, child, [](const Ref<Node>& other) { return other.get(); });
  if (found == children_.end()) return;

  const Ref<Node> removed = *found;
  if (removed->running_) removed->onExit();
  if (cleanUp == CleanUp::Yes) removed->cleanUp();

  // onExit can have changed the list, so `found` can't be used again. It can even have moved the child to another
  // parent.
  const bool wasStillChild = std::erase(children_, removed) > 0;
  if (wasStillChild) removed->parent_ = nullptr;
}

void Node::removeChildByTag(int tag, CleanUp cleanUp) {
  if (Node* child = childByTag(tag)) removeChild(child, cleanUp);
}

void Node::removeAllChildren(CleanUp cleanUp) {
  // removeChild changes the list, so this loop uses a copy.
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

const std::vector<Ref<Node>>& Node::children() const {
  if (mustSortChildren_) {
    mustSortChildren_ = false;
    std::ranges::sort(children_, [](const Ref<Node>& a, const Ref<Node>& b) {
      if (a->z_ != b->z_) return a->z_ < b->z_;
      return a->additionNumber_ < b->additionNumber_;
    });
  }
  return children_;
}

Node* Node::childByTag(int tag) const {
  for (const Ref<Node>& child : children()) {
    if (child->tag_ == tag) return child.get();
  }
  return nullptr;
}

Node* Node::find(const std::string& name) const {
  if (name_ == name) return const_cast<Node*>(this);
  for (const Ref<Node>& child : children()) {
    if (Node* found = child->find(name)) return found;
  }
  return nullptr;
}

// --- Coordinates ---

const Transform& Node::toParent() const {
  if (!transformChanged_) return toParent_;
  transformChanged_ = false;

  float cosine = 1, sine = 0;
  if (rotation_ != 0) {
    const float radians = rotation_ * std::numbers::pi_v<float> / 180;
    cosine = std::cos(radians);
    sine = std::sin(radians);
  }
  toParent_ = {.a = cosine * scaleX_, .b = -sine * scaleX_, .c = sine * scaleY_, .d = cosine * scaleY_};

  // Scale and rotation keep the node's origin in its place, but they move the anchor. The offset moves the whole node
  // so that its anchor has the right position in the parent.
  const Point anchorInNode{anchor_.x * size_.width, anchor_.y * size_.height};
  const Point anchorInParent = ignoresAnchor_ ? position_ + anchorInNode : position_;
  const Point offset = anchorInParent - toParent_.apply(anchorInNode);
  toParent_.tx = offset.x;
  toParent_.ty = offset.y;
  return toParent_;
}

Transform Node::toWorld() const {
  Transform result = toParent();
  for (const Node* ancestor = parent_; ancestor; ancestor = ancestor->parent_) {
    result = result.then(ancestor->toParent());
  }
  return result;
}

Rect Node::boundingBox() const { return toParent().apply(Rect{{}, size_}); }

// --- Running scene ---

void Node::onEnter() {
  if (running_) return;
  running_ = true;
  director().scheduler().resume(this);

  // This loop and the one in onExit use copies, because the functions that they call can change the list.
  for (const auto children = this->children(); const Ref<Node>& child : children) {
    // An earlier child may have removed this one, or added it again.
    if (child->parent_ == this && !child->running_) child->onEnter();
  }
}

void Node::onExit() {
  if (!running_) return;
  running_ = false;
  director().scheduler().pause(this);  // ActionManager checks isRunning() itself

  for (const auto children = this->children(); const Ref<Node>& child : children) {
    if (child->running_) child->onExit();
  }
}

// --- Actions and timers ---

void Node::run(const Ref<Action>& action) { director().actions().run(this, action); }
void Node::stopAllActions() { director().actions().stopAll(this); }
int Node::runningActionCount() const { return director().actions().runningCount(this); }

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

// --- Drawing ---

void Node::visit(Renderer& renderer, const Transform& parentToWorld) {
  if (!visible_) return;
  const Transform nodeToWorld = toParent().then(parentToWorld);
  const bool hasNoArea = nodeToWorld.isFlat();  // because a scale is 0
  if (hasNoArea) return;

  const bool clips = clipsChildren();
  if (clips) renderer.pushClip(nodeToWorld.apply(Rect{{}, size_}));

  // Children with a negative z are drawn before the node itself. The loops use an index, because it stays valid if a
  // node adds children while it is drawn.
  const auto& sortedChildren = children();
  size_t i = 0;
  for (; i < sortedChildren.size() && sortedChildren[i]->z_ < 0; ++i) {
    sortedChildren[i]->visit(renderer, nodeToWorld);
  }
  draw(renderer, nodeToWorld);
  for (; i < sortedChildren.size(); ++i) {
    sortedChildren[i]->visit(renderer, nodeToWorld);
  }

  if (clips) renderer.popClip();
}

// --- Layer ---

Layer::Layer() {
  setIgnoresAnchor(true);
  setAnchor(0.5f, 0.5f);  // centre of scale and rotation
  setSize(director().view().designSize());
}

void Layer::enableTouch(int priority, bool swallows) {
  touchEnabled_ = true;
  touchPriority_ = priority;
  swallowsTouches_ = swallows;
  if (isRunning()) director().touches().add(this, priority, swallows);
}

void Layer::disableTouch() {
  touchEnabled_ = false;
  director().touches().remove(this);
}

void Layer::onEnter() {
  if (isRunning()) return;
  if (touchEnabled_) director().touches().add(this, touchPriority_, swallowsTouches_);
  Node::onEnter();
}

void Layer::onExit() {
  if (touchEnabled_) director().touches().remove(this);
  Node::onExit();
}

}  // namespace engine
