#include "Classes/Base/Screens.h"

#include <map>
#include <utility>
#include <vector>

namespace Halvorn::Screens {
namespace {

std::map<int, PageFrame> pages;
std::vector<std::function<void()>> closings;
std::map<Door, std::function<void(uint64_t)>> doors;
std::map<Moment, std::vector<std::function<void(float)>>> frameSteps;

}  // namespace

void addPage(int interfaceId, const PageFrame& frame) { pages[interfaceId] = frame; }
bool hasPage(int interfaceId) { return pages.contains(interfaceId); }
PageFrame frameOf(int interfaceId) { return hasPage(interfaceId) ? pages[interfaceId] : PageFrame{}; }

void addClosing(std::function<void()> close) { closings.push_back(std::move(close)); }
void closeAll() {
  for (const auto& close : closings)
    close();
}

void addDoor(Door door, std::function<void(uint64_t)> open) { doors[door] = std::move(open); }
void openDoor(Door door, uint64_t about) {
  if (const auto found = doors.find(door); found != doors.end()) found->second(about);
}

void everyFrame(Moment moment, std::function<void(float)> step) { frameSteps[moment].push_back(std::move(step)); }
void runFrame(Moment moment, float dt) {
  for (const auto& step : frameSteps[moment])
    step(dt);
}

}  // namespace Halvorn::Screens
