#pragma once

#include <string>

#include "peer/Sockets.h"

namespace peer {

struct World;

// One HTTP request: for the update configuration (any path that begins with /update), the announcements (/notice), or a
// page of an area.
class WebRequest : public Connection {
 public:
  WebRequest(World& world, const std::string& updateConfiguration)
      : world_(world), updateConfiguration_(updateConfiguration) {}

 private:
  size_t received(std::string_view bytes) override;
  void answer(std::string_view status, std::string_view body);

  World& world_;
  const std::string& updateConfiguration_;
};

}  // namespace peer
