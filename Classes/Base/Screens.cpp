#include "Classes/Base/Screens.h"

#include <map>
#include <utility>
#include <vector>

namespace Halvorn::Screens {
namespace {

std::map<int, PageFrame> pages;
std::vector<std::function<void()>> closings;
std::map<Dialog, std::function<void(uint64_t)>> dialogs;
std::map<Moment, std::vector<std::function<void(float)>>> frameSteps;

}  // namespace

void addPage(int interfaceId, const PageFrame& frame) { pages[interfaceId] = frame; }
bool hasPage(int interfaceId) { return pages.contains(interfaceId); }
PageFrame frameOf(int interfaceId) { return hasPage(interfaceId) ? pages[interfaceId] : PageFrame{}; }

void addClosing(std::function<void()> close) { closings.push_back(std::move(close)); }
void closeAll() {
  for (const auto& close : closings) {
    close();
  }
}

void addDialog(Dialog dialog, std::function<void(uint64_t)> open) { dialogs[dialog] = std::move(open); }
void openDialog(Dialog dialog, uint64_t about) {
  if (const auto found = dialogs.find(dialog); found != dialogs.end()) found->second(about);
}

void everyFrame(Moment moment, std::function<void(float)> step) { frameSteps[moment].push_back(std::move(step)); }
void runFrame(Moment moment, float dt) {
  for (const auto& step : frameSteps[moment]) {
    step(dt);
  }
}

}  // namespace Halvorn::Screens
