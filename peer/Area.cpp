#include "peer/Area.h"

#include <iostream>
#include <stdexcept>

namespace peer {
namespace {

std::vector<Area>& known() {
  static std::vector<Area> all;
  return all;
}

}  // namespace

AddArea::AddArea(Area area, std::source_location place) {
  area.file = place.file_name();
  known().push_back(std::move(area));
}

const std::vector<Area>& areas() { return known(); }

void checkAreas() {
  std::map<std::tuple<ServerKind, int, int>, std::string> answered;
  for (const Area& area : areas()) {
    for (const RequestHandler& answer : area.requestHandlers) {
      const auto [earlier, isNew] = answered.try_emplace({area.server, answer.main, answer.sub}, area.file);
      if (isNew) continue;
      throw std::runtime_error(std::to_string(answer.main) + "/" + std::to_string(answer.sub) + " is answered in " +
                               earlier->second + " and in " + area.file);
    }
  }
}

const RequestHandler* findRequestHandler(const Packet& request, ServerKind server) {
  for (const Area& area : areas()) {
    if (area.server != server) continue;
    for (const RequestHandler& answer : area.requestHandlers) {
      if (answer.main == request.main && answer.sub == request.sub) return &answer;
    }
  }
  return nullptr;
}

void tellFailure(const Area& area, const std::exception& failure) {
  std::cerr << area.file << " failed: " << failure.what() << std::endl;
}

}  // namespace peer
