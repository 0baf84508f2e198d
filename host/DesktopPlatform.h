#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "sdk/Platform.h"

// Implements the methods that the game calls on its platform side (see sdk/Platform.h). On a phone, Java code does
// this.
class DesktopPlatform : public Halvorn::Platform::Bridge {
 public:
  // Passes the game the values that it needs from its platform side before it starts, such as the folder for voice
  // recordings. `isVerbose` says whether the game writes every detail to its log.
  explicit DesktopPlatform(bool isVerbose);

  bool has(const Halvorn::Platform::Method& method) override;
  Halvorn::Platform::Value call(const Halvorn::Platform::Method& method,
                                const std::vector<Halvorn::Platform::Value>& arguments) override;

 private:
  using Function = std::function<Halvorn::Platform::Value(const std::vector<Halvorn::Platform::Value>& arguments)>;
  const std::map<std::string, Function> functions_;  // functions by method name
};
