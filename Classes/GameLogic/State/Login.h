#pragma once

#include <cstdint>
#include <string>

namespace Halvorn::Data {

struct LoginState {
  float dwHeartBeatTime = 0;       // seconds since the last heartbeat
  uint8_t cWaitHeartBeatTime = 0;  // heartbeats without an answer
};
inline LoginState g_login;

// A newer app package, which the player has to fetch.
struct NewerPackage {
  std::string size, description, url, version;
};
inline NewerPackage g_newerPackage;

}  // namespace Halvorn::Data
