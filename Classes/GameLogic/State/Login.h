#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Halvorn::Data {

struct LoginState {
  float dwHeartBeatTime = 0;       // seconds since the last heartbeat
  uint8_t cWaitHeartBeatTime = 0;  // heartbeats without an answer

  // After a lost connection, until the server has told everything anew.
  bool isResyncing = false;
  std::array<std::set<uint64_t>, 4> unconfirmed;  // by kind: what the player had, and the server has not named yet
  std::set<uint32_t> unconfirmedMails;
  std::vector<uint64_t> heroes;  // as the server has them in order
};
inline LoginState g_login;

// A newer app package, which the player has to fetch.
struct NewerPackage {
  std::string size, description, url, version;
};
inline NewerPackage g_newerPackage;

}  // namespace Halvorn::Data
