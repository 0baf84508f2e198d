#pragma once

#include <cstdint>
#include <functional>

namespace Halvorn {

// Functions that the network and the model call, but that belong to the layers above them, such as the screens. The
// network and the model can't include headers of these layers, so the app sets the functions when it starts. Until
// then, the functions do nothing. Main thread only.
struct UiCallbacks {
  // Shows a tip.
  std::function<void(uint32_t textId)> floatingTip = [](auto) {};

  // --- Called by the network

  // Ends the login and shows the reason. Called if a connection to the login server or a game server can't be made, or
  // is lost during the login.
  std::function<void(uint32_t textId)> loginFailed = [](auto) {};
  // Loads the tables of the board events that run on a game server. Called when the client connects to this server.
  std::function<void(uint16_t serverId)> refreshActivityData = [](auto) {};
  // Sends the first request to the login server. Called once the client is connected to it.
  std::function<void()> sendDeviceReport = [] {};
  // Requests the account's roles from a game server. Called once the client is connected to it for a new login.
  std::function<void()> requestRoleList = [] {};

  // --- Called by the model

  // Updates the bottom bar, whose markers show a full bag and better equipment. Called when the player has gained or
  // lost an object.
  std::function<void()> bagChanged = [] {};
  // Logs in again, and unblocks touches. Called if the game server no longer replies to heartbeats.
  std::function<void()> connectionLost = [] {};
  // Shows and saves the current step of the beginner's guide. Called when the player has beaten the boss of chapter 2,
  // which completes the previous step.
  std::function<void()> guideAdvanced = [] {};
};
inline UiCallbacks g_uiCallbacks;

}  // namespace Halvorn
