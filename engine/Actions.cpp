#include "engine/Actions.h"

#include <algorithm>
#include <limits>

#include "engine/Director.h"
#include "engine/Node.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace engine {
namespace {

constexpr auto kStillRunning = std::nullopt;  // returned by Action::advance

// --- Actions that take time ---

// Base class of actions that take a fixed time. Subclasses receive the fraction of this time that has passed, from 0
// to 1.
class TimedAction : public Action {
 public:
  explicit TimedAction(float seconds) : seconds_(std::max(0.0f, seconds)) {}

  void begin(Node& node) override {
    elapsed_ = 0;
    onBegin(node);
  }

  std::optional<float> advance(Node& node, float dt) override {
    elapsed_ += dt;
    if (elapsed_ < seconds_) {
      apply(node, elapsed_ / seconds_);
      return kStillRunning;
    }
    apply(node, 1);
    const float unusedTime = elapsed_ - seconds_;
    return unusedTime;
  }

  float duration() const override { return seconds_; }

 protected:
  virtual void onBegin(Node&) {}
  virtual void apply(Node&, float fraction) = 0;

 private:
  float seconds_;
  float elapsed_ = 0;
};

// An action that is defined by two functions. `begin` returns a state, such as the node's position at the beginning.
// `apply` changes the node, and can use and change the state.
template <class State>
class Tween : public TimedAction {
 public:
  using Begin = std::function<State(Node&)>;
  using Apply = std::function<void(Node&, State&, float fraction)>;

  Tween(float seconds, Begin begin, Apply apply)
      : TimedAction(seconds), begin_(std::move(begin)), apply_(std::move(apply)) {}
  Ref<Action> copy() const override { return make<Tween>(duration(), begin_, apply_); }

 protected:
  void onBegin(Node& node) override { state_ = begin_(node); }
  void apply(Node& node, float fraction) override { apply_(node, state_, fraction); }

 private:
  Begin begin_;
  Apply apply_;
  State state_{};
};

template <class State>
Ref<Action> tween(float seconds, std::function<State(Node&)> begin,
                  std::function<void(Node&, State&, float fraction)> apply) {
  return make<Tween<State>>(seconds, std::move(begin), std::move(apply));
}

// Creates a Tween that needs no state, because the change doesn't depend on how the node was at the beginning.
Ref<Action> statelessTween(float seconds, std::function<void(Node&, float fraction)> apply) {
  struct NoState {};
  return tween<NoState>(
      seconds, [](Node&) { return NoState{}; },
      [apply = std::move(apply)](Node& node, NoState&, float fraction) { apply(node, fraction); });
}

// Shows the frames of an animation on a sprite.
class Animate : public TimedAction {
 public:
  explicit Animate(Ref<Animation> animation)
      : TimedAction(animation->duration() * animation->loops), animation_(std::move(animation)) {}
  Ref<Action> copy() const override { return make<Animate>(animation_); }

 protected:
  void onBegin(Node& node) override {
    const auto* sprite = dynamic_cast<Sprite*>(&node);
    originalFrame_ = sprite ? sprite->frame() : nullptr;
  }

  void apply(Node& node, float fraction) override {
    auto* sprite = dynamic_cast<Sprite*>(&node);
    if (!sprite || animation_->frames.empty()) return;

    const bool hasEnded = fraction >= 1;
    if (hasEnded) {
      sprite->setPicture(animation_->restoresFrame ? originalFrame_ : animation_->frames.back().frame);
      return;
    }

    // Finds the current frame: subtracts the durations of the frames from the time since the start of the loop, until
    // this time lies within a frame.
    float remainingTime = std::fmod(fraction * duration(), animation_->duration());
    for (const Animation::Frame& current : animation_->frames) {
      remainingTime -= current.units * animation_->secondsPerUnit;
      if (remainingTime < 0) {
        if (sprite->frame() != current.frame) sprite->setPicture(current.frame);
        return;
      }
    }
  }

 private:
  Ref<Animation> animation_;
  Ref<SpriteFrame> originalFrame_;
};

// --- Other actions ---

// Calls a function, and takes no time.
class Instant : public Action {
 public:
  explicit Instant(std::function<void(Node&)> function) : function_(std::move(function)) {}
  Ref<Action> copy() const override { return make<Instant>(function_); }

  std::optional<float> advance(Node& node, float dt) override {
    function_(node);
    return dt;
  }

 private:
  std::function<void(Node&)> function_;
};

std::vector<Ref<Action>> copyAll(const std::vector<Ref<Action>>& actions) {
  std::vector<Ref<Action>> copies;
  for (const Ref<Action>& action : actions) {
    copies.push_back(action->copy());
  }
  return copies;
}

class Sequence : public Action {
 public:
  explicit Sequence(std::vector<Ref<Action>> steps) : steps_(std::move(steps)) {}
  Ref<Action> copy() const override { return make<Sequence>(copyAll(steps_)); }

  void begin(Node&) override {
    current_ = 0;
    hasCurrentBegun_ = false;
  }

  std::optional<float> advance(Node& node, float dt) override {
    while (current_ < steps_.size()) {
      Action& step = *steps_[current_];
      if (!hasCurrentBegun_) step.begin(node);
      hasCurrentBegun_ = true;

      const std::optional<float> unusedTime = step.advance(node, dt);
      if (!unusedTime) return kStillRunning;

      dt = *unusedTime;
      ++current_;
      hasCurrentBegun_ = false;
    }
    return dt;
  }

  float duration() const override {
    float sum = 0;
    for (const Ref<Action>& step : steps_) {
      sum += step->duration();
    }
    return sum;
  }

 private:
  std::vector<Ref<Action>> steps_;
  size_t current_ = 0;
  bool hasCurrentBegun_ = false;
};

class Parallel : public Action {
 public:
  explicit Parallel(std::vector<Ref<Action>> parts) : parts_(std::move(parts)) {}
  Ref<Action> copy() const override { return make<Parallel>(copyAll(parts_)); }

  void begin(Node& node) override {
    hasEnded_.assign(parts_.size(), false);
    for (const Ref<Action>& part : parts_) {
      part->begin(node);
    }
  }

  std::optional<float> advance(Node& node, float dt) override {
    bool haveAllEnded = true;
    float leastUnusedTime = dt;
    for (size_t i = 0; i < parts_.size(); ++i) {
      if (hasEnded_[i]) continue;

      const std::optional<float> unusedTime = parts_[i]->advance(node, dt);
      if (unusedTime) {
        hasEnded_[i] = true;
        leastUnusedTime = std::min(leastUnusedTime, *unusedTime);
      } else {
        haveAllEnded = false;
      }
    }
    if (!haveAllEnded) return kStillRunning;
    return leastUnusedTime;
  }

  float duration() const override {
    float longest = 0;
    for (const Ref<Action>& part : parts_) {
      longest = std::max(longest, part->duration());
    }
    return longest;
  }

 private:
  std::vector<Ref<Action>> parts_;
  std::vector<bool> hasEnded_;  // whether each part has ended
};

class Repeat : public Action {
 public:
  Repeat(Ref<Action> action, int times) : action_(std::move(action)), times_(times) {}
  Ref<Action> copy() const override { return make<Repeat>(action_->copy(), times_); }

  void begin(Node& node) override {
    timesDone_ = 0;
    action_->begin(node);
  }

  std::optional<float> advance(Node& node, float dt) override {
    if (times_ < 0) return dt;

    while (true) {
      const std::optional<float> unusedTime = action_->advance(node, dt);
      if (!unusedTime) return kStillRunning;

      if (times_ != kForever) {
        ++timesDone_;
        if (timesDone_ >= times_) return unusedTime;
      }
      action_->begin(node);

      // An action that takes no time is repeated only once per frame. Otherwise this loop might never end.
      const bool tookNoTime = *unusedTime >= dt;
      if (tookNoTime) return kStillRunning;
      dt = *unusedTime;
    }
  }

  float duration() const override {
    if (times_ == kForever) return std::numeric_limits<float>::infinity();
    return action_->duration() * static_cast<float>(std::max(0, times_));
  }

 private:
  Ref<Action> action_;
  int times_;
  int timesDone_ = 0;
};

uint8_t interpolate(uint8_t from, uint8_t to, float fraction) {
  return static_cast<uint8_t>(std::lround(from + (to - from) * fraction));
}

}  // namespace

namespace act {

ActionRef sequence(std::vector<ActionRef> steps) { return make<Sequence>(std::move(steps)); }
ActionRef parallel(std::vector<ActionRef> parts) { return make<Parallel>(std::move(parts)); }
ActionRef repeat(ActionRef action, int times) { return make<Repeat>(std::move(action), times); }
ActionRef forever(ActionRef action) { return make<Repeat>(std::move(action), kForever); }

ActionRef delay(float seconds) {
  return statelessTween(seconds, [](Node&, float) {});
}
ActionRef call(std::function<void()> function) {
  return make<Instant>([function = std::move(function)](Node&) { function(); });
}
ActionRef call(std::function<void(Node&)> function) { return make<Instant>(std::move(function)); }
ActionRef show() {
  return make<Instant>([](Node& node) { node.setVisible(true); });
}
ActionRef hide() {
  return make<Instant>([](Node& node) { node.setVisible(false); });
}

ActionRef moveTo(float seconds, Point position) {
  return tween<Point>(
      seconds, [](Node& node) { return node.position(); },
      [position](Node& node, const Point& start, float fraction) {
        node.setPosition(start + (position - start) * fraction);
      });
}

ActionRef moveBy(float seconds, Point offset) {
  // Each frame adds only its own part of the movement, so that two movements can run on a node at the same time.
  return tween<float>(
      seconds, [](Node&) { return 0.0f; },
      [offset](Node& node, float& lastFraction, float fraction) {
        node.setPosition(node.position() + offset * (fraction - lastFraction));
        lastFraction = fraction;
      });
}

ActionRef scaleTo(float seconds, float scale) { return scaleTo(seconds, scale, scale); }
ActionRef scaleTo(float seconds, float scaleX, float scaleY) {
  return tween<Point>(
      seconds, [](Node& node) { return Point{node.scaleX(), node.scaleY()}; },
      [scaleX, scaleY](Node& node, const Point& start, float fraction) {
        node.setScale(start.x + (scaleX - start.x) * fraction, start.y + (scaleY - start.y) * fraction);
      });
}

ActionRef rotateBy(float seconds, float degrees) {
  // The start angle is reduced to the range from -180 to 180 degrees. Otherwise the angle of an endless rotation would
  // grow with each repetition, until a float could no longer represent small steps.
  return tween<float>(
      seconds, [](Node& node) { return std::remainder(node.rotation(), 360.0f); },
      [degrees](Node& node, const float& start, float fraction) { node.setRotation(start + degrees * fraction); });
}

ActionRef fadeIn(float seconds) {
  return statelessTween(seconds, [](Node& node, float fraction) { node.setOpacity(interpolate(0, 255, fraction)); });
}
ActionRef fadeOut(float seconds) {
  return statelessTween(seconds, [](Node& node, float fraction) { node.setOpacity(interpolate(255, 0, fraction)); });
}
ActionRef fadeTo(float seconds, uint8_t opacity) {
  return tween<uint8_t>(
      seconds, [](Node& node) { return node.opacity(); },
      [opacity](Node& node, const uint8_t& start, float fraction) {
        node.setOpacity(interpolate(start, opacity, fraction));
      });
}

ActionRef blink(float seconds, int times) {
  return tween<bool>(
      seconds, [](Node& node) { return node.isVisible(); },
      [times](Node& node, const bool& wasVisible, float fraction) {
        if (fraction >= 1) {
          node.setVisible(wasVisible);
          return;
        }
        const float blinks = fraction * static_cast<float>(times);
        const float fractionOfBlink = blinks - std::floor(blinks);
        const bool isSecondHalf = fractionOfBlink > 0.5f;
        node.setVisible(isSecondHalf);
      });
}

ActionRef progressTo(float seconds, float percent) {
  return tween<float>(
      seconds,
      [](Node& node) {
        const auto* progress = dynamic_cast<Progress*>(&node);
        return progress ? progress->percent() : 0;
      },
      [percent](Node& node, const float& start, float fraction) {
        auto* progress = dynamic_cast<Progress*>(&node);
        if (progress) progress->setPercent(start + (percent - start) * fraction);
      });
}

ActionRef animate(Ref<Animation> animation) { return make<Animate>(std::move(animation)); }

}  // namespace act

void ActionManager::run(Node* node, const Ref<Action>& action) {
  if (!action) return;
  node->wasRegistered_ = true;
  const auto running = std::make_shared<RunningAction>(RunningAction{node, action->copy()});
  actions_.push_back(running);
  actionsByNode_[node].push_back(running);
  running->action->begin(*node);
}

void ActionManager::stopAll(const Object* node) {
  // Deleting an action can delete other nodes, which then call this function, too. So the map must be changed before.
  const auto stopped = actionsByNode_.extract(node);
  if (!stopped) return;
  for (const auto& running : stopped.mapped()) {
    running->action.reset();
  }
}

int ActionManager::runningCount(const Node* node) const {
  const auto found = actionsByNode_.find(node);
  return found == actionsByNode_.end() ? 0 : static_cast<int>(found->second.size());
}

void ActionManager::step(float dt) {
  std::erase_if(actions_, [](const auto& running) { return !running->action; });

  // Actions that start during this loop are added at the end of the list. They advance from the next frame on.
  const size_t count = actions_.size();
  for (size_t i = 0; i < count; ++i) {
    RunningAction& running = *actions_[i];
    if (!running.action || !running.node->isRunning()) continue;

    // These references keep the node and the action alive, even if the action ends or removes its node.
    const Ref<Node> node(running.node);
    const Ref<Action> action = running.action;

    const bool hasEnded = action->advance(*node, dt).has_value();
    const bool wasStopped = !running.action;
    if (hasEnded && !wasStopped) {
      running.action.reset();
      removeFromNode(running);
    }
  }
}

void ActionManager::removeFromNode(const RunningAction& running) {
  const auto found = actionsByNode_.find(running.node);
  if (found == actionsByNode_.end()) return;

  List& actions = found->second;
  std::erase_if(actions, [&](const auto& other) { return other.get() == &running; });
  if (actions.empty()) actionsByNode_.erase(found);
}

}  // namespace engine
