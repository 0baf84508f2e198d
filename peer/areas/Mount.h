#pragma once

#include "peer/States.h"

namespace peer {

// What the lead hero rides.
struct Mount {
  static constexpr const char* kName = "mount";
  int level = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mount, level)
};

}  // namespace peer
