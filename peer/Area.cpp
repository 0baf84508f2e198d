#include "peer/Area.h"

#include <iostream>
#include <stdexcept>
#include <tuple>

namespace peer {
namespace {

// Returns the list of all areas. The list is a variable inside this function, because areas are added before main()
// begins. At that time, a global variable might not be initialized yet.
std::vector<Area>& mutableAreas() {
  static std::vector<Area> all;
  return all;
}

}  // namespace

AddArea::AddArea(Area area, std::source_location place) {
  area.file = place.file_name();
  mutableAreas().push_back(std::move(area));
}

const std::vector<Area>& areas() { return mutableAreas(); }

void checkAreas() {
  using Request = std::tuple<ServerKind, int, int>;  // server, main id, sub id
  std::map<Request, std::string> filesByRequest;
  for (const Area& area : areas()) {
    for (const RequestHandler& handler : area.requestHandlers) {
      const Request request{area.server, handler.main, handler.sub};
      const auto [entry, isNew] = filesByRequest.try_emplace(request, area.file);
      if (isNew) continue;

      const std::string requestName = std::to_string(handler.main) + "/" + std::to_string(handler.sub);
      const std::string& otherFile = entry->second;
      throw std::runtime_error(requestName + " has two handlers: in " + otherFile + " and in " + area.file);
    }
  }
}

const RequestHandler* findRequestHandler(const Packet& request, ServerKind server) {
  for (const Area& area : areas()) {
    if (area.server != server) continue;
    for (const RequestHandler& handler : area.requestHandlers) {
      if (handler.main == request.main && handler.sub == request.sub) return &handler;
    }
  }
  return nullptr;
}

void logFailure(const Area& area, const std::exception& failure) {
  std::cerr << area.file << " failed: " << failure.what() << std::endl;
}

}  // namespace peer
