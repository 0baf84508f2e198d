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

// Base class of everything that is drawn. Nodes form a tree: a node owns its children and is drawn together with them.
//
// Each node has a coordinate system of its own, in which its children are placed. The origin is the node's bottom-left
// corner, x grows to the right and y upwards. The coordinate system of the scene, which is the root of the tree, is the
// *design space*. It measures 480 x 800 points on every device.
//
// The timers and actions of a node run while the node belongs to the running scene, even if it is hidden or lies
// outside the screen.
class Node : public Object {
 public:
  static Ref<Node> create() { return make<Node>(); }
  Node() = default;
  ~Node() override;

  // --- Position, scale and rotation ---

  // Position of the node's anchor in the parent's coordinates. If the node ignores its anchor, this is the position of
  // its bottom-left corner.
  Point position() const { return position_; }
  float x() const { return position_.x; }
  float y() const { return position_.y; }
  virtual void setPosition(Point position) { changeTransform(position_, position); }
  void setPosition(float x, float y) { setPosition(Point{x, y}); }
  void setX(float x) { setPosition(Point{x, position_.y}); }
  void setY(float y) { setPosition(Point{position_.x, y}); }

  // Point of the node that stays in its place when the node is scaled or rotated. It is a fraction of the size: (0, 0)
  // is the bottom-left corner and (1, 1) the top-right one.
  Point anchor() const { return anchor_; }
  void setAnchor(Point anchor) { changeTransform(anchor_, anchor); }
  void setAnchor(float x, float y) { setAnchor(Point{x, y}); }
  // Sets whether position() refers to the bottom-left corner of the unscaled node instead of its anchor. This is the
  // default for layers. The node is still scaled and rotated around its anchor.
  void setIgnoresAnchor(bool ignores) { changeTransform(ignoresAnchor_, ignores); }

  float scaleX() const { return scaleX_; }
  float scaleY() const { return scaleY_; }
  float scale() const { return scaleX_; }  // if both scales are equal
  void setScaleX(float scale) { changeTransform(scaleX_, scale); }
  void setScaleY(float scale) { changeTransform(scaleY_, scale); }
  void setScale(float scale) { setScale(scale, scale); }
  void setScale(float scaleX, float scaleY) {
    setScaleX(scaleX);
    setScaleY(scaleY);
  }

  float rotation() const { return rotation_; }
  void setRotation(float degrees) { changeTransform(rotation_, degrees); }  // clockwise

  Size size() const { return size_; }  // size before scaling
  virtual void setSize(Size size) { changeTransform(size_, size); }
  void setSize(float width, float height) { setSize(Size{width, height}); }

  // --- Appearance ---

  // Whether the node itself is visible. If it is hidden, its descendants aren't drawn, either.
  bool isVisible() const { return visible_; }
  virtual void setVisible(bool visible) { visible_ = visible; }
  // Whether the node belongs to the running scene, and neither the node nor an ancestor is hidden.
  bool isShown() const;

  // Colour and opacity don't affect the children.
  Color color() const { return color_; }
  virtual void setColor(Color color) { color_ = color; }
  uint8_t opacity() const { return opacity_; }
  virtual void setOpacity(uint8_t opacity) { opacity_ = opacity; }

  // --- Tree ---

  // Adds the child and removes it from its former parent. Without a new z, the child keeps its own.
  //
  // Children with a higher z are drawn later. With equal z, the child that was added later is drawn later. Children
  // with a negative z are drawn before their parent.
  void addChild(const Ref<Node>& child, int z);
  void addChild(const Ref<Node>& child, int z, int tag);
  void addChild(const Ref<Node>& child) { addChild(child, child ? child->z_ : 0); }
  int z() const { return z_; }
  void setZ(int z);

  // Whether the actions and timers in a removed subtree end. Otherwise they pause until the subtree is added again.
  enum class CleanUp { Yes, No };
  void removeFromParent(CleanUp cleanUp = CleanUp::Yes);
  void removeChild(Node* child, CleanUp cleanUp = CleanUp::Yes);
  void removeChildByTag(int tag, CleanUp cleanUp = CleanUp::Yes);
  void removeAllChildren(CleanUp cleanUp = CleanUp::Yes);
  // Ends the actions and timers of the node and its descendants.
  void cleanUp();

  Node* parent() const { return parent_; }
  const std::vector<Ref<Node>>& children() const;  // children in drawing order

  // Number by which code finds a child. Several children can have the same tag, and without setTag() it is -1.
  int tag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  // Returns the first child with this tag, or null.
  Node* childByTag(int tag) const;
  // Returns the first child with this tag, or null if there is none or it isn't a T.
  template <class T>
  T* childByTag(int tag) const {
    return dynamic_cast<T*>(childByTag(tag));
  }

  // Name of the node in its layout file.
  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }
  // Returns the first node with this name among this node and its descendants, or null.
  Node* find(const std::string& name) const;

  // --- Coordinates ---

  // Transform from the node's coordinates to those of its parent.
  const Transform& toParent() const;
  // Transform from the node's coordinates to the *world*, the coordinate system in which the root of the tree is drawn.
  // For nodes in the scene, the world is the design space.
  Transform toWorld() const;
  Point toNodeSpace(Point world) const { return toWorld().inverse().apply(world); }
  Point toWorldSpace(Point local) const { return toWorld().apply(local); }
  Rect boundingBox() const;  // in the parent's coordinates

  // --- Running scene ---

  // Whether the node belongs to the scene that the director runs.
  bool isRunning() const { return running_; }
  // Called when the node joins or leaves the running scene. An override must call the same function of its base class.
  virtual void onEnter();
  virtual void onExit();

  // --- Actions ---

  // Starts a copy of the action, in addition to the node's other actions.
  void run(const Ref<Action>& action);
  void stopAllActions();
  int runningActionCount() const;  // number of unfinished actions

  // --- Timers: see Scheduler ---

  // Calls the method or the callback at the times that `timing` sets. By default, this is every frame.
  template <class T>
  void schedule(void (T::*method)(float), Timing timing = {}) {
    schedule(TimerKey(method), [this, method](float elapsed) { (static_cast<T*>(this)->*method)(elapsed); }, timing);
  }
  void schedule(const TimerKey& key, Scheduler::Callback callback, Timing timing = {});
  template <class T>
  void scheduleOnce(void (T::*method)(float), float delay) {
    schedule(method, Timing{.times = 1, .delay = delay});
  }
  void scheduleOnce(const TimerKey& key, float delay, Scheduler::Callback callback) {
    schedule(key, std::move(callback), Timing{.times = 1, .delay = delay});
  }
  void unschedule(const TimerKey& key);
  bool isScheduled(const TimerKey& key) const;
  void unscheduleAll();

  // Makes the scheduler call update() every frame, before all timers. Nodes with a smaller priority are updated first.
  void scheduleUpdate(int priority = 0);
  virtual void update(float /*dt*/) {}

  // --- Touches and keys ---

  // TouchDispatcher calls these functions if the node is registered there. The node claims a touch by returning true
  // from onTouchBegan. The other functions are called only for claimed touches.
  virtual bool onTouchBegan(Touch&) { return false; }
  virtual void onTouchMoved(Touch&) {}
  virtual void onTouchEnded(Touch&) {}
  virtual void onTouchCancelled(Touch&) {}

  // KeyDispatcher calls these functions if the node is registered there. An override returns true if the key had an
  // effect. Then no other node receives the key.
  virtual bool onKeyBack() { return false; }
  virtual bool onKeyMenu() { return false; }

  // Whether descendants are visible only inside this node's box. Buttons outside the box can't be tapped, either.
  virtual bool clipsChildren() const { return false; }
  // Whether the current touch of this node is scrolling its content, or has stopped content that was still moving.
  // Buttons in the node ignore such a touch, because it isn't a tap.
  virtual bool isDragging() const { return false; }
  // Seconds for which a motionless finger on this node delays a *refresh*: the update of all open screens after new
  // messages from the server. A refresh could replace what the player is about to tap, or is reading.
  virtual float maxRefreshDelay() const { return 0; }

  // --- Drawing ---

  // Draws the node and its descendants. `parentToWorld` is the parent's toWorld().
  virtual void visit(Renderer& renderer, const Transform& parentToWorld);
  // Draws only the node itself.
  virtual void draw(Renderer&, const Transform& /*toWorld*/) {}

 private:
  // Changes a field that affects toParent().
  template <class T>
  void changeTransform(T& field, const T& value) {
    field = value;
    transformChanged_ = true;
  }

  Point position_;
  Point anchor_;
  Size size_;
  float scaleX_ = 1, scaleY_ = 1;
  float rotation_ = 0;
  bool ignoresAnchor_ = false;
  mutable Transform toParent_;
  mutable bool transformChanged_ = true;  // toParent_ is outdated

  Color color_;
  uint8_t opacity_ = 255;
  bool visible_ = true;

  Node* parent_ = nullptr;
  mutable std::vector<Ref<Node>> children_;
  mutable bool mustSortChildren_ = false;
  int z_ = 0;
  unsigned additionNumber_ = 0;  // increases with every added node
  bool running_ = false;
  int tag_ = -1;
  std::string name_;
};

// Base class of all screens: a node that is as large as the design space and is placed by its bottom-left corner.
class Layer : public Node {
 public:
  static Ref<Layer> create() { return make<Layer>(); }
  Layer();

  // Registers the layer with TouchDispatcher whenever it belongs to the running scene. With kSwallowsTouches as the
  // second argument, the nodes below the layer don't receive the touches that it claims.
  void enableTouch(int priority = 0, bool swallows = false);
  static constexpr bool kSwallowsTouches = true;
  void disableTouch();

  void onEnter() override;
  void onExit() override;

 private:
  bool touchEnabled_ = false;
  int touchPriority_ = 0;
  bool swallowsTouches_ = false;
};

}  // namespace engine
