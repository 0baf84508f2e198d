#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

class Animation;
class Node;

// Something that happens to a node over time. An action is a description that any number of nodes can run; each runs a
// copy.
class Action : public Object {
 public:
  virtual Ref<Action> copy() const = 0;
  // Called before the first advance, and again for every repetition.
  virtual void begin(Node&) {}
  // Moves on by dt. Gives what is left of dt once the action has ended, and a negative number while it goes on.
  virtual float advance(Node& node, float dt) = 0;
  virtual float duration() const { return 0; }  // endless: infinity

  int tag = -1;
};

// The actions that there are. All movement is linear, times are in seconds.
//   node->run(act::sequence(act::delay(0.8f), act::fadeOut(0.2f), act::call([this] { close(); })));
namespace act {

using ActionRef = Ref<Action>;

ActionRef sequence(std::vector<ActionRef> steps);
ActionRef parallel(std::vector<ActionRef> parts);  // ends with the longest
template <class... More>
ActionRef sequence(ActionRef first, More... more) {
  return sequence(std::vector<ActionRef>{std::move(first), std::move(more)...});
}
template <class... More>
ActionRef parallel(ActionRef first, More... more) {
  return parallel(std::vector<ActionRef>{std::move(first), std::move(more)...});
}
ActionRef repeat(ActionRef action, int times);
ActionRef forever(ActionRef action);

ActionRef delay(float seconds);  // a negative one ends at once
ActionRef call(std::function<void()> function);
ActionRef call(std::function<void(Node&)> function);
ActionRef show();
ActionRef hide();

ActionRef moveTo(float seconds, Point position);
ActionRef moveBy(float seconds, Point distance);
ActionRef scaleTo(float seconds, float scale);
ActionRef scaleTo(float seconds, float scaleX, float scaleY);
ActionRef rotateBy(float seconds, float degrees);
ActionRef fadeIn(float seconds);
ActionRef fadeOut(float seconds);
ActionRef fadeTo(float seconds, uint8_t opacity);
ActionRef blink(float seconds, int times);

ActionRef progressTo(float seconds, float percent);  // of a ProgressBar or RadialProgress
ActionRef animate(Ref<Animation> animation);         // of a Sprite

}  // namespace act

// Runs the actions of all nodes on stage; a node that dies takes its actions with it, and is kept alive while they call
// back.
class ActionManager {
 public:
  void run(Node* node, const Ref<Action>& action);
  void stopAll(const Object* node);
  int running(const Node* node) const;

  void step(float dt);

 private:
  struct Running {
    Node* node;
    Ref<Action> action;  // none once it has ended
  };
  using List = std::vector<std::shared_ptr<Running>>;
  void end(Running& running);

  List all_;  // by arrival; those that have ended leave with the next step
  std::map<const Object*, List> byNode_;
};

}  // namespace engine
