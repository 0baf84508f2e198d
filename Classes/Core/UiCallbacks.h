#pragma once

#include <cstdint>
#include <functional>

namespace Halvorn {

// What the network and the model have to say to the layers above them. These fill it at start; what is left out does
// nothing. Main thread.
struct UiCallbacks {
  std::function<void(uint32_t textId)> floatingTip = [](auto) {};

  // The network
  std::function<void(uint32_t textId)> loginFailed = [](auto) {};  // no connection, as the text says
  std::function<void(uint16_t serverId)> refreshActivityData = [](auto) {};
  std::function<void()> sendDeviceReport = [] {};  // the login server is ready for it
  std::function<void()> requestRoleList = [] {};   // the game server is

  // The model
  std::function<void()> bagChanged = [] {};      // the bottom bar shows its counts and hints
  std::function<void()> connectionLost = [] {};  // log in again, and let touches through the wait overlay
  std::function<void()> guideAdvanced = [] {};   // the tutorial went on by itself: save it and show its mask
};
inline UiCallbacks g_uiCallbacks;

}  // namespace Halvorn
