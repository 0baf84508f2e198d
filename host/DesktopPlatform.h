#pragma once

#include "app/Platform.h"

// The answers that a phone's platform side would give, from this machine.
class DesktopPlatform : public Halvorn::Platform::Bridge {
 public:
  Halvorn::Platform::Value call(const std::string& className, const std::string& method, const std::string& signature,
                                const std::vector<Halvorn::Platform::Value>& values) override;
};
