#pragma once

#include <string>

#include "peer/Wire.h"
#include "tests/network/Server.h"

// Returns the next request whose text begins with `ids`, and skips all others. Server::request explains the text: with
// "2/18 ", only message 2/18 counts, and with "2/", all messages with main id 2. Returns "" if none arrives in time.
inline std::string nextRequest(Server& server, const std::string& ids) {
  std::string request = server.request();
  while (!request.empty() && !request.starts_with(ids)) {
    request = server.request();
  }
  return request;
}
// Returns the next request with this main id and sub id, and skips all others.
inline std::string nextRequest(Server& server, peer::MessageId id) {
  return nextRequest(server, std::to_string(id.first) + '/' + std::to_string(id.second) + ' ');
}
