#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

class Animation;
class Node;

// Something that happens to a node over time, such as a movement. One action can run on any number of nodes, because
// each node runs a copy. All times are in seconds.
class Action : public Object {
 public:
  virtual Ref<Action> copy() const = 0;

  // Called before the first advance(), and again before every repetition.
  virtual void begin(Node&) {}
  // Advances the action by `dt` seconds. Returns null while the action goes on. When it ends, returns the part of `dt`
  // that it didn't need, so that a following action can use it.
  virtual std::optional<float> advance(Node& node, float dt) = 0;

  virtual float duration() const { return 0; }  // infinity for an endless action
};

// Functions that create actions. Values change at a constant speed. An example:
//   node->run(act::sequence(act::delay(0.8f), act::fadeOut(0.2f), act::call([this] { close(); })));
namespace act {

using ActionRef = Ref<Action>;

// --- Combined actions ---

ActionRef sequence(std::vector<ActionRef> steps);
template <class... More>
ActionRef sequence(ActionRef first, More... more) {
  return sequence(std::vector<ActionRef>{std::move(first), std::move(more)...});
}
// Runs the actions at the same time, and ends with the last of them.
ActionRef parallel(std::vector<ActionRef> parts);
template <class... More>
ActionRef parallel(ActionRef first, More... more) {
  return parallel(std::vector<ActionRef>{std::move(first), std::move(more)...});
}
ActionRef repeat(ActionRef action, int times);  // kForever repeats it without end, a negative number never runs it
ActionRef forever(ActionRef action);

// --- Steps of a sequence ---

ActionRef delay(float seconds);  // a negative time counts as 0
ActionRef call(std::function<void()> function);
ActionRef call(std::function<void(Node&)> function);
ActionRef show();
ActionRef hide();

// --- Changes of a node ---

ActionRef moveTo(float seconds, Point position);
ActionRef moveBy(float seconds, Point distance);
ActionRef scaleTo(float seconds, float scale);
ActionRef scaleTo(float seconds, float scaleX, float scaleY);
ActionRef rotateBy(float seconds, float degrees);
ActionRef fadeIn(float seconds);
ActionRef fadeOut(float seconds);
ActionRef fadeTo(float seconds, uint8_t opacity);
ActionRef blink(float seconds, int times);

// These have an effect only on nodes of one class.
ActionRef progressTo(float seconds, float percent);  // Progress
ActionRef animate(Ref<Animation> animation);         // Sprite

}  // namespace act

// Runs the actions of all nodes in the running scene. The actions of a destroyed node end. While an action calls a
// function, its node stays alive.
class ActionManager {
 public:
  void run(Node* node, const Ref<Action>& action);
  void stopAll(const Object* node);
  int running(const Node* node) const;  // number of the node's actions

  // Advances all actions by `dt` seconds.
  void step(float dt);

 private:
  struct RunningAction {
    Node* node;
    Ref<Action> action;  // null once it has ended
  };
  using List = std::vector<std::shared_ptr<RunningAction>>;

  void removeFromNode(const RunningAction& running);

  List all_;  // in the order in which they were started; step() removes those that have ended
  std::map<const Object*, List> byNode_;
};

}  // namespace engine
