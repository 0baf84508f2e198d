#pragma once

#include <string>

#include "peer/Sockets.h"
#include "peer/Update.h"

namespace peer {

struct World;

// For who reads it in a browser.
std::string htmlPage(std::string_view title, std::string_view body);

// One HTTP request: for the update configuration (any path that begins with /update), a file of the update, the
// announcements (/notice), or a page of an area.
class WebRequest : public Connection {
 public:
  WebRequest(World& world, const Update& update) : world_(world), update_(update) {}

 private:
  size_t received(std::string_view bytes) override;
  void answer(std::string_view status, std::string_view body);

  World& world_;
  const Update& update_;
};

}  // namespace peer
