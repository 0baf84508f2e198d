#pragma once

#include <string>

#include "tests/network/Server.h"

// Returns the next request that begins with these ids, such as "2/18 ", and skips all others. Returns "" if none
// arrives in time.
inline std::string nextRequest(Server& server, const std::string& ids) {
  std::string request = server.request();
  while (!request.empty() && !request.starts_with(ids)) {
    request = server.request();
  }
  return request;
}
