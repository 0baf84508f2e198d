#pragma once

#include "sdk/Platform.h"

// The answers that a phone's platform side would give, from this machine.
class DesktopPlatform : public Halvorn::Platform::Bridge {
 public:
  explicit DesktopPlatform(bool wantsDetails);  // of the log; introduces itself to the game

  bool has(const Halvorn::Platform::Method& method) override;
  Halvorn::Platform::Value call(const Halvorn::Platform::Method& method,
                                const std::vector<Halvorn::Platform::Value>& values) override;
};
