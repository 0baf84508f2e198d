#pragma once

#include <string>
#include <string_view>

#include "peer/Sockets.h"
#include "peer/Update.h"

namespace peer {

struct World;

// Returns a page for browsers. `body` is HTML.
std::string htmlPage(std::string_view title, std::string_view body);

// A connection to the web server, for one HTTP request. Clients get the update configuration at all paths that begin
// with /update, and the notice at those that begin with /notice. Other paths lead to the files of the update, and to
// the pages of the areas.
class WebRequest : public Connection {
 public:
  WebRequest(World& world, const Update& update) : world_(world), update_(update) {}

 private:
  size_t received(std::string_view bytes) override;
  void handle(std::string_view head, std::string_view body);
  void respond(std::string_view status, std::string_view text);

  World& world_;
  const Update& update_;
};

}  // namespace peer
