#pragma once

#include <string>

#include "peer/Sockets.h"

namespace peer {

// One HTTP request: for the update configuration (any path that begins with /update) or the announcements (/notice).
class WebRequest : public Connection {
 public:
  explicit WebRequest(const std::string& updateConfiguration) : updateConfiguration_(updateConfiguration) {}

 private:
  size_t received(std::string_view bytes) override;

  const std::string& updateConfiguration_;
};

}  // namespace peer
