#pragma once

#include "engine/Node.h"

namespace Halvorn {

// Moves a node clockwise in a circle until end() is called.
class CCircleBy : public engine::Object {
 public:
  ~CCircleBy() override { end(); }

  // The node starts straight above the centre. A node that this object was moving before stops.
  void start(const engine::Ref<engine::Node>& node, float secondsPerTurn, engine::Point centre, float radius);
  void end();

 private:
  engine::Ref<engine::Node> node_;  // null while nothing moves
  float partOfTurn_ = 0;            // 0 to 1
};

}  // namespace Halvorn
