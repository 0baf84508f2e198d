/*
 * Keeps four tables that registration fills and later calls read. A page or popup registered again
 * replaces its earlier entry, whereas frame and logout functions pile up, so one given twice runs
 * twice. No entry is ever removed.
 */
#include "Classes/Base/Screens.h"

#include <map>
#include <utility>
#include <vector>

namespace Halvorn::Screens {
namespace {

std::map<int, PageOptions> pages;  // page options by interface id
std::map<SharedPopup, std::function<void(uint64_t)>> openFunctions;
std::map<Moment, std::vector<std::function<void(float)>>> frameFunctions;
std::vector<std::function<void()>> logoutFunctions;

}  // namespace

void addPage(int interfaceId, const PageOptions& options) { pages[interfaceId] = options; }

bool hasPage(int interfaceId) { return pages.contains(interfaceId); }

// The check keeps operator[] from inserting an entry for an unknown id, after which hasPage would
// return true.
PageOptions pageOptions(int interfaceId) { return hasPage(interfaceId) ? pages[interfaceId] : PageOptions{}; }

void addSharedPopup(SharedPopup popup, std::function<void(uint64_t)> open) { openFunctions[popup] = std::move(open); }

void openSharedPopup(SharedPopup popup, uint64_t argument) {
  const auto found = openFunctions.find(popup);
  if (found == openFunctions.end()) return;
  const auto& open = found->second;
  open(argument);
}

void callEveryFrame(Moment moment, std::function<void(float)> function) {
  frameFunctions[moment].push_back(std::move(function));
}

void runFrameFunctions(Moment moment, float dt) {
  // A called function must not register another for this moment, since push_back can invalidate
  // the running loop.
  for (const auto& function : frameFunctions[moment]) {
    function(dt);
  }
}

void callAtLogout(std::function<void()> function) { logoutFunctions.push_back(std::move(function)); }

void runLogoutFunctions() {
  for (const auto& function : logoutFunctions) {
    function();
  }
}

}  // namespace Halvorn::Screens
