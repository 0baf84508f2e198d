#pragma once

#include "engine/Node.h"

namespace Halvorn::UIExt {

// The glow in which a piece of equipment dissolves, for ever, in the colour of its quality.
class MieEffectNode : public engine::Node {
 public:
  enum Kind : int8_t { Green = 1, Purple = 2, Orange = 3 };

  static engine::Ref<MieEffectNode> create(Kind kind);  // nothing shows for other kinds
};

}  // namespace Halvorn::UIExt
