#pragma once

#include <cstdint>
#include <functional>

namespace Halvorn {

// Functions through which the network and the model call the layers above them, which they can't include. The app sets
// these functions when it starts. Until then, they do nothing. Main thread only.
struct UiCallbacks {
  // Shows a tip.
  std::function<void(uint32_t textId)> floatingTip = [](auto) {};

  // --- Called by the network

  // No connection to the login server or a game server can be made. Ends the login and shows the reason.
  std::function<void(uint32_t textId)> loginFailed = [](auto) {};
  // The client connects to a game server. Loads the tables of the events that run there.
  std::function<void(uint16_t serverId)> refreshActivityData = [](auto) {};
  // The client is connected to the login server, and must send the first request there.
  std::function<void()> sendDeviceReport = [] {};
  // The client is connected to a game server, and must request the account's roles.
  std::function<void()> requestRoleList = [] {};

  // --- Called by the model

  // The player has gained or lost an object. Updates the bottom bar, which has markers for the bag.
  std::function<void()> bagChanged = [] {};
  // The server no longer replies to heartbeats. Logs in again and stops blocking touches.
  std::function<void()> connectionLost = [] {};
  // The beginner's guide has gone on to its next step without the player. Shows and saves this step.
  std::function<void()> guideAdvanced = [] {};
};
inline UiCallbacks g_uiCallbacks;

}  // namespace Halvorn
