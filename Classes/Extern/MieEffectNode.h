#pragma once

#include "engine/Node.h"

namespace Halvorn::UIExt {

// An endless animation of a glow in which a piece of equipment dissolves ("mie"). No screen uses it yet.
class MieEffectNode : public engine::Node {
 public:
  // Colour of the glow, which stands for the quality of the piece.
  enum Kind : int8_t { Green = 1, Purple = 2, Orange = 3 };

  // Returns an empty node if `kind` is none of these values.
  static engine::Ref<MieEffectNode> create(Kind kind);
};

}  // namespace Halvorn::UIExt
