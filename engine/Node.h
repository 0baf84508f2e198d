#pragma once

#include <string>
#include <vector>

#include "engine/Actions.h"
#include "engine/Geometry.h"
#include "engine/Ref.h"
#include "engine/Scheduler.h"
#include "engine/Touch.h"

namespace engine {

class Renderer;

// Everything that stands on the stage. A node lies in its parent's space, whose origin is the parent's bottom-left
// corner; x runs right, y runs up, rotation is clockwise in degrees. The design space is 480 x 800.
//
// A parent owns its children. Hidden nodes, and nodes parked outside the screen, keep running their timers and actions.
class Node : public Object {
 public:
  static Ref<Node> create() { return make<Node>(); }
  Node() = default;
  ~Node() override;

  // --- Place and looks ---
  Point position() const { return position_; }
  float x() const { return position_.x; }
  float y() const { return position_.y; }
  virtual void setPosition(Point position) { change(position_, position); }
  void setPosition(float x, float y) { setPosition(Point{x, y}); }
  void setX(float x) { setPosition(Point{x, position_.y}); }
  void setY(float y) { setPosition(Point{position_.x, y}); }

  float scaleX() const { return scaleX_; }
  float scaleY() const { return scaleY_; }
  float scale() const { return scaleX_; }
  void setScaleX(float scale) { change(scaleX_, scale); }
  void setScaleY(float scale) { change(scaleY_, scale); }
  void setScale(float scale) { setScale(scale, scale); }
  void setScale(float scaleX, float scaleY) {
    setScaleX(scaleX);
    setScaleY(scaleY);
  }
  float rotation() const { return rotation_; }
  void setRotation(float degrees) { change(rotation_, degrees); }

  // The point of the node, as a fraction of its size, that lies at its position and about which it turns and grows.
  Point anchor() const { return anchor_; }
  void setAnchor(Point anchor) { change(anchor_, anchor); }
  void setAnchor(float x, float y) { setAnchor(Point{x, y}); }
  // Then the position is that of the bottom-left corner, and the anchor only the pivot. So it is for layers.
  void setIgnoresAnchor(bool ignores) { change(ignoresAnchor_, ignores); }

  Size size() const { return size_; }
  virtual void setSize(Size size) { change(size_, size); }
  void setSize(float width, float height) { setSize(Size{width, height}); }

  bool isVisible() const { return visible_; }
  virtual void setVisible(bool visible) { visible_ = visible; }
  bool isShown() const;  // on stage, and visible with all its ancestors

  // Colour and opacity stay on their node and do not reach its children.
  Color color() const { return color_; }
  virtual void setColor(Color color) { color_ = color; }
  uint8_t opacity() const { return opacity_; }
  virtual void setOpacity(uint8_t opacity) { opacity_ = opacity; }

  int tag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  const std::string& name() const { return name_; }  // as in the layout
  void setName(std::string name) { name_ = std::move(name); }

  // --- The tree ---
  // Children are drawn by z, and among equals in the order of their adding; those below 0 lie under their parent.
  void addChild(const Ref<Node>& child, int z);
  void addChild(const Ref<Node>& child) { addChild(child, child ? child->z_ : 0); }
  void addChild(const Ref<Node>& child, int z, int tag);
  int z() const { return z_; }
  void setZ(int z);

  Node* parent() const { return parent_; }
  const std::vector<Ref<Node>>& children() const;  // in the order of drawing
  Node* childByTag(int tag) const;                 // the first, or none
  Node* find(const std::string& name) const;       // the first in the subtree, itself included, or none
  template <class T>
  T* childByTag(int tag) const {
    return dynamic_cast<T*>(childByTag(tag));
  }

  // Leaves the parent. With clean-up (the rule) the subtree's actions and timers end, without it they wait for the
  // return.
  enum class CleanUp { Yes, No };
  void removeFromParent(CleanUp cleanUp = CleanUp::Yes);
  void removeChild(Node* child, CleanUp cleanUp = CleanUp::Yes);
  void removeChildByTag(int tag, CleanUp cleanUp = CleanUp::Yes);
  void removeAllChildren(CleanUp cleanUp = CleanUp::Yes);
  void cleanUp();  // ends the actions and timers of the subtree

  // --- Spaces ---
  Rect boundingBox() const;  // in the parent's space
  const Transform& toParent() const;
  Transform toWorld() const;
  Point toNodeSpace(Point world) const { return toWorld().inverse().apply(world); }
  Point toWorldSpace(Point local) const { return toWorld().apply(local); }

  // --- Life on stage ---
  bool isRunning() const { return running_; }
  // Called at every joining and leaving of the running scene; an overriding class calls its base.
  virtual void onEnter();
  virtual void onExit();

  // --- Actions ---
  void run(const Ref<Action>& action);
  void stopAllActions();
  int runningActions() const;

  // --- Timers; they run while the node is on stage ---
  template <class T>
  void schedule(void (T::*method)(float), Timing timing = {}) {
    schedule(TimerKey(method), [this, method](float elapsed) { (static_cast<T*>(this)->*method)(elapsed); }, timing);
  }
  template <class T>
  void scheduleOnce(void (T::*method)(float), float delay) {
    schedule(method, Timing{.times = 1, .delay = delay});
  }
  void schedule(const TimerKey& key, Scheduler::Callback callback, Timing timing = {});
  void scheduleOnce(const TimerKey& key, float delay, Scheduler::Callback callback) {
    schedule(key, std::move(callback), Timing{.times = 1, .delay = delay});
  }
  void unschedule(const TimerKey& key);
  bool isScheduled(const TimerKey& key) const;
  void unscheduleAll();

  // update is called every frame, ahead of all timers, smaller priorities first.
  void scheduleUpdate(int priority = 0);
  virtual void update(float) {}

  // --- Touches and keys, for nodes that register with the dispatchers ---
  virtual bool onTouchBegan(Touch&) { return false; }
  virtual void onTouchMoved(Touch&) {}
  virtual void onTouchEnded(Touch&) {}
  virtual void onTouchCancelled(Touch&) {}
  virtual bool onKeyBack() { return false; }
  virtual bool onKeyMenu() { return false; }
  // What lists and windows answer to the buttons inside them: whether only what lies in the node's box shows, and
  // whether a finger is scrolling it, or has just stopped it, so that lifting the finger is no tap.
  virtual bool clipsChildren() const { return false; }
  virtual bool isDragging() const { return false; }
  // For how many seconds a finger that rests on the node is about what it shows, which must not change meanwhile.
  virtual float holdsFor() const { return 0; }

  // --- Drawing ---
  // Draws the subtree; `parentToWorld` leads from the parent's space to the screen's.
  virtual void visit(Renderer& renderer, const Transform& parentToWorld);
  // Draws the node itself.
  virtual void draw(Renderer&, const Transform& /*toWorld*/) {}

 protected:
  bool ignoresAnchor_ = false;

 private:
  template <class T>
  void change(T& field, const T& value) {
    field = value;
    transformChanged_ = true;
  }

  Point position_, anchor_;
  Size size_;
  float scaleX_ = 1, scaleY_ = 1, rotation_ = 0;
  int z_ = 0, tag_ = -1;
  unsigned arrival_ = 0;  // order of adding, among its siblings
  Color color_;
  uint8_t opacity_ = 255;
  bool visible_ = true, running_ = false;
  mutable bool transformChanged_ = true, unsorted_ = false;
  mutable Transform transform_;
  Node* parent_ = nullptr;
  mutable std::vector<Ref<Node>> children_;
  std::string name_;
};

// A node of the size of the design area, placed by its bottom-left corner: the ground of every screen.
class Layer : public Node {
 public:
  static Ref<Layer> create() { return make<Layer>(); }
  Layer();

  // Registers for touches while on stage.
  void enableTouch(int priority = 0, bool swallows = false);
  void disableTouch();

  void onEnter() override;
  void onExit() override;

 private:
  bool touchEnabled_ = false, swallows_ = false;
  int touchPriority_ = 0;
};

}  // namespace engine
