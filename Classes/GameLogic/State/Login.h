#pragma once

#include <cstdint>

namespace Halvorn::Data {

struct LoginState {
  float dwHeartBeatTime = 0;       // seconds since the last heartbeat
  uint8_t cWaitHeartBeatTime = 0;  // heartbeats without an answer
};
inline LoginState g_login;

}  // namespace Halvorn::Data
