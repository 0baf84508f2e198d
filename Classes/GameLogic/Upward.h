#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace Halvorn::Data {

// What the model has to say to the layers above it. They fill this at start; what is left out does nothing.
struct Upward {
  std::function<void(uint32_t textId)> floatingTip = [](auto) {};
  std::function<void()> bagChanged = [] {};      // the bottom bar shows its counts and hints
  std::function<void()> connectionLost = [] {};  // log in again, and let touches through the wait overlay
  std::function<void()> guideAdvanced = [] {};   // the tutorial went on by itself: save it and show its mask
};
inline Upward g_Upward;

}  // namespace Halvorn::Data
