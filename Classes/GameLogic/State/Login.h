#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Halvorn::Data {

// Heartbeats, and the new login after a lost connection.
struct LoginState {
  float dwHeartBeatTime = 0;       // seconds since the last heartbeat
  uint8_t cWaitHeartBeatTime = 0;  // heartbeats without a reply

  // After a lost connection, the client logs in again, and the server sends all objects and mails of the player again.
  // `isResyncing` is true until the last of them has arrived.
  bool isResyncing = false;
  // Objects (unique ids, by EType) and mails (ids) that the client has, but that the server hasn't sent again yet. The
  // client deletes those that remain at the end, because they were sold or used up in the meantime.
  std::array<std::set<uint64_t>, 4> unconfirmed;
  std::set<uint32_t> unconfirmedMails;
  // Unique ids of all heroes in the server's order, in which the client then sorts its own heroes.
  std::vector<uint64_t> heroes;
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
