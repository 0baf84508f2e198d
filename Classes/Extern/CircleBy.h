#pragma once

#include "engine/Node.h"

namespace Halvorn {

// Moves a node clockwise in a circle until end() is called.
class CCircleBy : public engine::Object {
 public:
  ~CCircleBy() override { end(); }

  // Starts to move a node in a circle, from the point straight above the centre. If this object was moving another
  // node, that node stops.
  void start(const engine::Ref<engine::Node>& node, float secondsPerTurn, engine::Point centre, float radius);
  void end();

 private:
  engine::Ref<engine::Node> node_;  // null while nothing moves
  float turnProgress_ = 0;          // completed fraction of the current turn
};

}  // namespace Halvorn
