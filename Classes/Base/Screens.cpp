#include "Classes/Base/Screens.h"

#include <map>
#include <utility>
#include <vector>

namespace Halvorn::Screens {
namespace {

std::map<int, PageOptions> pages;  // by interface id
std::map<Dialog, std::function<void(uint64_t)>> dialogs;
std::map<Moment, std::vector<std::function<void(float)>>> frameFunctions;
std::vector<std::function<void()>> logoutFunctions;

}  // namespace

void addPage(int interfaceId, const PageOptions& options) { pages[interfaceId] = options; }

bool hasPage(int interfaceId) { return pages.contains(interfaceId); }

PageOptions pageOptions(int interfaceId) { return hasPage(interfaceId) ? pages[interfaceId] : PageOptions{}; }

void addDialog(Dialog dialog, std::function<void(uint64_t)> open) { dialogs[dialog] = std::move(open); }

void openDialog(Dialog dialog, uint64_t number) {
  const auto found = dialogs.find(dialog);
  if (found == dialogs.end()) return;
  const auto& open = found->second;
  open(number);
}

void everyFrame(Moment moment, std::function<void(float)> step) { frameFunctions[moment].push_back(std::move(step)); }

void runFrameFunctions(Moment moment, float dt) {
  for (const auto& step : frameFunctions[moment]) {
    step(dt);
  }
}

void addClosing(std::function<void()> close) { logoutFunctions.push_back(std::move(close)); }

void runLogoutFunctions() {
  for (const auto& close : logoutFunctions) {
    close();
  }
}

}  // namespace Halvorn::Screens
