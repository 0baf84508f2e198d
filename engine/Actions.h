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

// A change of a node that takes some time, such as a movement. One action can run on any number of nodes, because each
// node runs a copy. All times are in seconds.
class Action : public Object {
 public:
  virtual Ref<Action> copy() const = 0;

  // Prepares the action for its first advance(). It is called again before every repetition.
  virtual void begin(Node&) {}
  // Advances the action by `dt` seconds. Returns null while the action goes on. When the action ends, returns the part
  // of `dt` that it didn't need, so that the next action of a sequence can use it.
  virtual std::optional<float> advance(Node& node, float dt) = 0;

  virtual float duration() const { return 0; }  // infinity for endless actions
};

// Functions that create actions. Movements, fades and the like are linear, without easing. This example waits, fades a
// node out and then closes it:
//   node->run(act::sequence(act::delay(0.8f), act::fadeOut(0.2f), act::call([this] { close(); })));
namespace act {

using ActionRef = Ref<Action>;

// --- Combined actions ---

ActionRef sequence(std::vector<ActionRef> steps);
template <class... More>
ActionRef sequence(ActionRef first, More... more) {
  return sequence(std::vector<ActionRef>{std::move(first), std::move(more)...});
}
// Runs the actions at the same time. The combined action ends when all of them have ended.
ActionRef parallel(std::vector<ActionRef> parts);
template <class... More>
ActionRef parallel(ActionRef first, More... more) {
  return parallel(std::vector<ActionRef>{std::move(first), std::move(more)...});
}
// Runs the action `times` times, or again and again if `times` is kForever. If `times` is negative, doesn't run it.
ActionRef repeat(ActionRef action, int times);
ActionRef forever(ActionRef action);

// --- Steps of a sequence ---

ActionRef delay(float seconds);  // a negative time counts as 0
ActionRef call(std::function<void()> function);
ActionRef call(std::function<void(Node&)> function);
ActionRef show();
ActionRef hide();

// --- Changes of a node ---

ActionRef moveTo(float seconds, Point position);
ActionRef moveBy(float seconds, Point offset);
ActionRef scaleTo(float seconds, float scale);
ActionRef scaleTo(float seconds, float scaleX, float scaleY);
ActionRef rotateBy(float seconds, float degrees);
ActionRef fadeIn(float seconds);   // begins with opacity 0
ActionRef fadeOut(float seconds);  // begins with opacity 255
ActionRef fadeTo(float seconds, uint8_t opacity);
ActionRef blink(float seconds, int times);  // restores the visibility afterwards

ActionRef progressTo(float seconds, float percent);  // the node must be a Progress
ActionRef animate(Ref<Animation> animation);         // the node must be a Sprite

}  // namespace act

// Runs the actions of all nodes. They pause while their node is outside the running scene, and end when it is
// destroyed. While an action advances, its node stays alive.
class ActionManager {
 public:
  void run(Node* node, const Ref<Action>& action);
  void stopAll(const Object* node);
  int runningCount(const Node* node) const;  // number of the node's actions

  // Advances all actions by `dt` seconds.
  void step(float dt);

 private:
  struct RunningAction {
    Node* node;
    Ref<Action> action;  // null once the action has ended
  };
  using List = std::vector<std::shared_ptr<RunningAction>>;

  void removeFromNode(const RunningAction& running);

  List actions_;  // sorted by start time
  std::map<const Object*, List> actionsByNode_;
};

}  // namespace engine
