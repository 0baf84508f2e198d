#pragma once

#include <string>

#include "tests/network/Server.h"

// The next request that begins with these ids; what the game asks for besides is passed over.
inline std::string nextRequest(Server& server, const std::string& ids) {
  std::string next = server.request();
  while (!next.empty() && !next.starts_with(ids)) {
    next = server.request();
  }
  return next;
}
