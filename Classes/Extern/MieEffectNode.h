#pragma once

#include "engine/Node.h"

namespace Halvorn::UIExt {

// An endless animation of a glow in which a piece of equipment dissolves. No screen uses it yet.
class MieEffectNode : public engine::Node {
 public:
  // Colour of the glow, which stands for the quality of the piece.
  enum Kind : int8_t { Green = 1, Purple = 2, Orange = 3 };

  // For any other kind, the node is empty.
  static engine::Ref<MieEffectNode> create(Kind kind);
};

}  // namespace Halvorn::UIExt
