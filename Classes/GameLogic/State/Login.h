#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Halvorn::Data {

// Heartbeats, and the return to the game after a lost connection.
struct LoginState {
  float dwHeartBeatTime = 0;       // seconds since the last heartbeat
  uint8_t cWaitHeartBeatTime = 0;  // heartbeats without an answer

  // After a lost connection, the server sends the player's objects and mails again. These are the ones that it has not
  // sent yet. What is left in the end was sold or used up in the meantime, so the client deletes it.
  bool isResyncing = false;
  std::array<std::set<uint64_t>, 4> unconfirmed;  // unique ids of objects, by EType
  std::set<uint32_t> unconfirmedMails;
  std::vector<uint64_t> heroes;  // unique ids of the heroes in the server's order
};
inline LoginState g_login;

// A new version of the app, which the player has to download.
struct NewerPackage {
  std::string size;
  std::string description;
  std::string url;
  std::string version;
};
inline NewerPackage g_newerPackage;

}  // namespace Halvorn::Data
