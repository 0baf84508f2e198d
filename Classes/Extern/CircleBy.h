#pragma once

#include "engine/Node.h"

namespace Halvorn {

// Moves a node clockwise in a circle.
class CCircleBy : public engine::Object {
 public:
  ~CCircleBy() override { end(); }

  // Starts straight above the centre and moves the node until end() is called. Ends the movement of a previous node.
  void start(const engine::Ref<engine::Node>& node, float secondsPerTurn, engine::Point centre, float radius);
  void end();

 private:
  engine::Ref<engine::Node> node_;  // null while nothing moves
  float turnFraction_ = 0;          // done of the current turn, 0 to 1
};

}  // namespace Halvorn
