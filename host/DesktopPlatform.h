#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "sdk/Platform.h"

// The platform side of the desktop: does with the means of this machine what Java code does on a phone. sdk/Platform.h
// explains the platform side.
class DesktopPlatform : public Halvorn::Platform::Bridge {
 public:
  // Also passes the game what a phone passes it before the start, such as the folder for voice recordings.
  // `isLogDetailed` says whether the game writes every detail to its log.
  explicit DesktopPlatform(bool isLogDetailed);

  bool has(const Halvorn::Platform::Method& method) override;
  Halvorn::Platform::Value call(const Halvorn::Platform::Method& method,
                                const std::vector<Halvorn::Platform::Value>& arguments) override;

 private:
  using Function = std::function<Halvorn::Platform::Value(const std::vector<Halvorn::Platform::Value>& arguments)>;
  const std::map<std::string, Function> functions_;  // by the method's name
};
