#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "Classes/Core/Config.h"
#include "Classes/Core/UiCallbacks.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/WaitState.h"

// The client's network without its screens. Derived fixtures append a text to `events` for each message and callback.
class GameNetTest : public testing::Test {
 protected:
  // Events for the tips that the player sees if a connection fails.
  static constexpr const char* kNoLoginServerTip = "tip 831";
  static constexpr const char* kNoGameServerTip = "tip 528";

  GameNetTest() {
    Halvorn::g_uiCallbacks.loginFailed = [](uint32_t textId) { events.push_back("tip " + std::to_string(textId)); };
    Halvorn::GameNet::initializeGameNetwork();
  }
  ~GameNetTest() override {
    Halvorn::GameNet::uninitializeGameNetwork();
    Halvorn::g_uiCallbacks = {};
    Halvorn::Data::g_Loading = Halvorn::Data::WaitPhase::None;
    endReconnecting();
    signOut();
    events.clear();
  }

  static void useLoginServer(int port, const std::string& handshakeKey) {
    Halvorn::Config::handshakeKey = handshakeKey;
    Halvorn::Config::g_szIpAddress = "127.0.0.1";
    Halvorn::Config::g_szServerPort = std::to_string(port);
    Halvorn::GameNet::LoadLoginServerInfo();
  }

  // The game's handlers do this when the game server replies to a login.
  static void endReconnecting() { Halvorn::GameNet::g_bReconnectBlag = false; }
  static void signIn() { Halvorn::Data::g_bLoginServerHeartBeat = true; }
  static void signOut() { Halvorn::Data::g_bLoginServerHeartBeat = false; }

  // Handles received messages until the condition is true. Returns false if the time is up before that.
  template <class Condition>
  static bool until(Condition condition, std::chrono::milliseconds patience = std::chrono::seconds(10)) {
    const auto deadline = std::chrono::steady_clock::now() + patience;
    while (std::chrono::steady_clock::now() < deadline) {
      Halvorn::GameNet::g_GameNetManager->TickNetwork();
      if (condition()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }
  // Waits for this number of events, and returns all events since the last call.
  static std::vector<std::string> nextEvents(size_t count) {
    until([&] { return events.size() >= count; });
    return std::exchange(events, {});
  }

  static inline std::vector<std::string> events;
};
