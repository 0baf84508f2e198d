#include "engine/Actions.h"

#include <algorithm>
#include <limits>

#include "engine/Director.h"
#include "engine/Node.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace engine {
namespace {

constexpr float kRunning = -1;

// Takes some time, and says at every frame how the node looks at that fraction of it.
class Interval : public Action {
 public:
  explicit Interval(float seconds) : seconds_(std::max(0.0f, seconds)) {}

  void begin(Node& node) override {
    elapsed_ = 0;
    start(node);
  }
  float advance(Node& node, float dt) override {
    elapsed_ += dt;
    const bool ended = elapsed_ >= seconds_;
    set(node, ended ? 1 : elapsed_ / seconds_);
    return ended ? elapsed_ - seconds_ : kRunning;
  }
  float duration() const override { return seconds_; }

 protected:
  virtual void start(Node&) {}
  virtual void set(Node&, float fraction) = 0;

 private:
  float seconds_, elapsed_ = 0;
};

// An interval told by two functions: what it remembers at its start, and what it does with it.
template <class Memory>
class Tween : public Interval {
 public:
  using Start = std::function<Memory(Node&)>;
  using Set = std::function<void(Node&, const Memory&, float)>;

  Tween(float seconds, Start start, Set set) : Interval(seconds), start_(std::move(start)), set_(std::move(set)) {}
  Ref<Action> copy() const override { return make<Tween>(duration(), start_, set_); }

 protected:
  void start(Node& node) override { memory_ = start_(node); }
  void set(Node& node, float fraction) override { set_(node, memory_, fraction); }

 private:
  Start start_;
  Set set_;
  Memory memory_{};
};

template <class Memory>
Ref<Action> tween(float seconds, std::function<Memory(Node&)> start,
                  std::function<void(Node&, const Memory&, float)> set) {
  return make<Tween<Memory>>(seconds, std::move(start), std::move(set));
}

class Instant : public Action {
 public:
  explicit Instant(std::function<void(Node&)> function) : function_(std::move(function)) {}
  Ref<Action> copy() const override { return make<Instant>(function_); }
  float advance(Node& node, float dt) override {
    function_(node);
    return dt;
  }

 private:
  std::function<void(Node&)> function_;
};

class Sequence : public Action {
 public:
  explicit Sequence(std::vector<Ref<Action>> steps) : steps_(std::move(steps)) {}
  Ref<Action> copy() const override {
    std::vector<Ref<Action>> steps;
    for (const auto& step : steps_) {
      steps.push_back(step->copy());
    }
    return make<Sequence>(std::move(steps));
  }
  void begin(Node&) override {
    next_ = 0;
    begun_ = false;
  }
  float advance(Node& node, float dt) override {
    while (next_ < steps_.size()) {
      Action& step = *steps_[next_];
      if (!begun_) step.begin(node);
      begun_ = true;
      dt = step.advance(node, dt);
      if (dt < 0) return kRunning;
      ++next_;
      begun_ = false;
    }
    return dt;
  }
  float duration() const override {
    float sum = 0;
    for (const auto& step : steps_) {
      sum += step->duration();
    }
    return sum;
  }

 private:
  std::vector<Ref<Action>> steps_;
  size_t next_ = 0;
  bool begun_ = false;
};

class Parallel : public Action {
 public:
  explicit Parallel(std::vector<Ref<Action>> parts) : parts_(std::move(parts)) {}
  Ref<Action> copy() const override {
    std::vector<Ref<Action>> parts;
    for (const auto& part : parts_) {
      parts.push_back(part->copy());
    }
    return make<Parallel>(std::move(parts));
  }
  void begin(Node& node) override {
    ended_.assign(parts_.size(), false);
    for (const auto& part : parts_) {
      part->begin(node);
    }
  }
  float advance(Node& node, float dt) override {
    float left = dt;
    for (size_t i = 0; i < parts_.size(); ++i) {
      if (ended_[i]) continue;
      const float rest = parts_[i]->advance(node, dt);
      ended_[i] = rest >= 0;
      left = std::min(left, rest);
    }
    return std::ranges::all_of(ended_, std::identity()) ? left : kRunning;
  }
  float duration() const override {
    float longest = 0;
    for (const auto& part : parts_) {
      longest = std::max(longest, part->duration());
    }
    return longest;
  }

 private:
  std::vector<Ref<Action>> parts_;
  std::vector<bool> ended_;
};

class Repeat : public Action {
 public:
  Repeat(Ref<Action> action, int times) : action_(std::move(action)), times_(times) {}
  Ref<Action> copy() const override { return make<Repeat>(action_->copy(), times_); }
  void begin(Node& node) override {
    done_ = 0;
    action_->begin(node);
  }
  float advance(Node& node, float dt) override {
    if (times_ != kForever && times_ < 1) return dt;
    while (true) {
      const float rest = action_->advance(node, dt);
      if (rest < 0) return kRunning;
      if (times_ != kForever && ++done_ >= times_) return rest;
      action_->begin(node);
      // What takes no time would never leave this loop: once a frame is enough for it.
      if (rest >= dt) return kRunning;
      dt = rest;
    }
  }
  float duration() const override {
    return times_ == kForever ? std::numeric_limits<float>::infinity() : action_->duration() * times_;
  }

 private:
  Ref<Action> action_;
  int times_, done_ = 0;
};

uint8_t mix(uint8_t from, uint8_t to, float fraction) {
  return static_cast<uint8_t>(std::lround(from + (to - from) * fraction));
}

class Animate : public Interval {
 public:
  explicit Animate(Ref<Animation> animation)
      : Interval(animation->duration() * animation->loops), animation_(std::move(animation)) {}
  Ref<Action> copy() const override { return make<Animate>(animation_); }

 protected:
  void start(Node& node) override {
    const auto* sprite = dynamic_cast<Sprite*>(&node);
    before_ = sprite ? sprite->frame() : nullptr;
  }
  void set(Node& node, float fraction) override {
    auto* sprite = dynamic_cast<Sprite*>(&node);
    if (!sprite || animation_->frames.empty()) return;
    if (fraction >= 1) {
      sprite->setPicture(animation_->restoresFrame ? before_ : animation_->frames.back().frame);
      return;
    }
    float time = std::fmod(fraction * duration(), animation_->duration());
    for (const Animation::Frame& frame : animation_->frames) {
      time -= frame.units * animation_->secondsPerUnit;
      if (time >= 0) continue;
      if (sprite->frame() != frame.frame) sprite->setPicture(frame.frame);
      return;
    }
  }

 private:
  Ref<Animation> animation_;
  Ref<SpriteFrame> before_;
};

}  // namespace

namespace act {

ActionRef sequence(std::vector<ActionRef> steps) { return make<Sequence>(std::move(steps)); }
ActionRef parallel(std::vector<ActionRef> parts) { return make<Parallel>(std::move(parts)); }
ActionRef repeat(ActionRef action, int times) { return make<Repeat>(std::move(action), std::max(times, -1)); }
ActionRef forever(ActionRef action) { return make<Repeat>(std::move(action), kForever); }

ActionRef delay(float seconds) {
  return tween<char>(seconds, [](Node&) { return '\0'; }, [](Node&, char, float) {});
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
      [position](Node& node, const Point& from, float f) { node.setPosition(from + (position - from) * f); });
}
ActionRef moveBy(float seconds, Point distance) {
  // Adds its share of every frame, so that two movements of one node add up.
  return tween<std::shared_ptr<float>>(
      seconds, [](Node&) { return std::make_shared<float>(0.0f); },
      [distance](Node& node, const std::shared_ptr<float>& done, float f) {
        node.setPosition(node.position() + distance * (f - *done));
        *done = f;
      });
}
ActionRef scaleTo(float seconds, float scale) { return scaleTo(seconds, scale, scale); }
ActionRef scaleTo(float seconds, float scaleX, float scaleY) {
  return tween<Point>(
      seconds, [](Node& node) { return Point{node.scaleX(), node.scaleY()}; },
      [scaleX, scaleY](Node& node, const Point& from, float f) {
        node.setScale(from.x + (scaleX - from.x) * f, from.y + (scaleY - from.y) * f);
      });
}
ActionRef rotateBy(float seconds, float degrees) {
  return tween<float>(
      // Turned for ever, the angle would grow until it has no room for small steps.
      seconds, [](Node& node) { return std::remainder(node.rotation(), 360.0f); },
      [degrees](Node& node, const float& from, float f) { node.setRotation(from + degrees * f); });
}
ActionRef fadeIn(float seconds) {
  return tween<char>(
      seconds, [](Node&) { return '\0'; }, [](Node& node, char, float f) { node.setOpacity(mix(0, 255, f)); });
}
ActionRef fadeOut(float seconds) {
  return tween<char>(
      seconds, [](Node&) { return '\0'; }, [](Node& node, char, float f) { node.setOpacity(mix(255, 0, f)); });
}
ActionRef fadeTo(float seconds, uint8_t opacity) {
  return tween<uint8_t>(
      seconds, [](Node& node) { return node.opacity(); },
      [opacity](Node& node, const uint8_t& from, float f) { node.setOpacity(mix(from, opacity, f)); });
}
ActionRef blink(float seconds, int times) {
  return tween<bool>(
      seconds, [](Node& node) { return node.isVisible(); },
      [times](Node& node, const bool& before, float f) {
        const float phase = f * static_cast<float>(times);
        node.setVisible(f >= 1 ? before : phase - std::floor(phase) > 0.5f);
      });
}
ActionRef progressTo(float seconds, float percent) {
  return tween<float>(
      seconds,
      [](Node& node) {
        const auto* progress = dynamic_cast<Progress*>(&node);
        return progress ? progress->percent() : 0;
      },
      [percent](Node& node, const float& from, float f) {
        if (auto* progress = dynamic_cast<Progress*>(&node)) progress->setPercent(from + (percent - from) * f);
      });
}
ActionRef animate(Ref<Animation> animation) { return make<Animate>(std::move(animation)); }

}  // namespace act

void ActionManager::run(Node* node, const Ref<Action>& action) {
  if (!action) return;
  const auto running = std::make_shared<Running>(Running{node, action->copy()});
  running->action->tag = action->tag;
  node->registered_ = true;
  all_.push_back(running);
  byNode_[node].push_back(running);
  running->action->begin(*node);
}

void ActionManager::end(Running& running) {
  // Goes last: what it holds may be the last to hold others, whose actions then end too.
  const Ref<Action> ended = std::move(running.action);
  const auto found = byNode_.find(running.node);
  if (found == byNode_.end()) return;
  std::erase_if(found->second, [&](const auto& other) { return other.get() == &running; });
  if (found->second.empty()) byNode_.erase(found);
}

void ActionManager::stopAll(const Object* node) {
  const auto stopped = byNode_.extract(node);
  if (!stopped) return;
  for (const auto& running : stopped.mapped()) {
    running->action.reset();
  }
}

int ActionManager::running(const Node* node) const {
  const auto found = byNode_.find(node);
  return found == byNode_.end() ? 0 : static_cast<int>(found->second.size());
}

void ActionManager::step(float dt) {
  std::erase_if(all_, [](const auto& running) { return !running->action; });
  // What an action starts comes behind these, and runs from the next frame.
  for (size_t i = 0, count = all_.size(); i < count; ++i) {
    Running& running = *all_[i];
    if (!running.action || !running.node->isRunning()) continue;
    const Ref<Node> node(running.node);
    const Ref<Action> action = running.action;
    if (action->advance(*node, dt) >= 0 && running.action) end(running);
  }
}

}  // namespace engine
