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

  // After a lost connection, the server sends all objects and mails of the player again. Until that is done,
  // `isResyncing` is true, and the next two fields have the objects (unique ids, by EType) and mails that the server
  // hasn't sent yet. In the end, the client deletes the rest: it was sold or used up in the meantime.
  bool isResyncing = false;
  std::array<std::set<uint64_t>, 4> unconfirmed;
  std::set<uint32_t> unconfirmedMails;

  std::vector<uint64_t> heroes;  // unique ids, in the server's order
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
