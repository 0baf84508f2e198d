#pragma once

#include "engine/Node.h"

namespace Halvorn {

// Moves a node clockwise around a point, beginning straight above it, until it is told to end.
class CCircleBy : public engine::Object {
 public:
  ~CCircleBy() override { end(); }

  void start(const engine::Ref<engine::Node>& node, float secondsPerTurn, engine::Point centre, float radius);
  void end();

 private:
  engine::Ref<engine::Node> node_;
  float turns_ = 0;
};

}  // namespace Halvorn
