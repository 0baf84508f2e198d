#include "Classes/Base/InterfaceLayer.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "Classes/Base/LayoutFiles.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "engine/Director.h"

namespace Halvorn::Game {

using Page::isInterfaceId;

// --- The cache ---

// In the messages of the checks, InTag is the interface id, and UILT_Max the end of the valid ids.

void CInterfaceLayer::AddInterfaceLayer(const engine::Ref<engine::Node>& page, int id) {
  if (!HALVORN_CHECK(isInterfaceId(id), "CInterfaceLayer::AddInterfaceLayer InTag>0 && InTag<UILT_Max")) return;
  if (!HALVORN_CHECK(!_InterfaceLayers[id], "CInterfaceLayer::AddInterfaceLayer _LayerTag[InTag] == 0")) return;
  page->setTag(id);
  _InterfaceLayers[id] = page;
}

bool CInterfaceLayer::HasInterfaceLayer(int id) const {
  if (!HALVORN_CHECK(isInterfaceId(id), "CInterfaceLayer::HasInterfaceLayer InTag>0 && InTag<UILT_Max")) return false;
  return static_cast<bool>(_InterfaceLayers[id]);
}

engine::Node* CInterfaceLayer::InterfaceLayer(int id) const {
  if (!HALVORN_CHECK(isInterfaceId(id), "CInterfaceLayer::InterfaceLayer InTag>0 && InTag<UILT_Max")) return nullptr;
  return _InterfaceLayers[id].get();
}

void CInterfaceLayer::ReleaseLayer(int id) {
  if (!isInterfaceId(id)) return;
  std::erase(history_, id);
  if (id == shownId()) {
    _EnabledLayer = 0;
    g_RootScene->HideBars();
  }

  const engine::Ref<engine::Node> page = std::exchange(_InterfaceLayers[id], nullptr);
  if (!page) return;
  page->removeFromParent();
  page->cleanUp();  // also ends the paused timers and actions of a page that wasn't in the scene
  if (auto* screen = dynamic_cast<CGameLayer*>(page.get())) screen->ReleaseRelative();
}

// --- The shown page ---

void CInterfaceLayer::switchTo(int id) {
  if (id == shownId()) return;
  if (!HALVORN_CHECK(isInterfaceId(id), "CInterfaceLayer::switchTo InTag>0&&InTag<UILT_Max")) return;
  const engine::Ref<engine::Node> page = _InterfaceLayers[id];
  if (!HALVORN_CHECK(page, "CInterfaceLayer::switchTo _InterfaceLayers[InTag]")) return;

  Logger::LogNotice("shows page %d, %s", id, pageLayout(id));
  engine::director().touches().ignoreRepeatedTaps();
  const int formerId = std::exchange(_EnabledLayer, id);
  addToHistory(id);
  hidePage(formerId);

  // The bars come before the page, because the page's onEnter may change them.
  showBarsOf(id);
  if (id == Page::Battle) page->setX(0);
  if (!page->parent()) addChild(page);

  // The page's onEnter may also have opened another page.
  const bool isStillShown = id == shownId();
  if (isStillShown) callScreens(page, &CGameLayer::updateLayer);
}

void CInterfaceLayer::hidePage(int id) {
  if (id == 0) return;
  if (id == Page::GuildHall) Sound::playMusic(Sound::kHubMusic);  // ends the guild hall's own music

  engine::Node& page = *_InterfaceLayers[id];
  if (id == Page::Battle) {
    page.setX(kHiddenBattleX);
  } else {
    // Without a clean-up, the page's timers and actions only pause until the page is shown again.
    page.removeFromParent(engine::Node::CleanUp::No);
  }
}

void CInterfaceLayer::addToHistory(int id) {
  // The page of a tab begins a new history.
  constexpr int kTabPages[] = {Page::Hub, Page::Battle, Page::Heroes, Page::Bag, Page::Skills};
  const bool isTabPage = std::ranges::find(kTabPages, id) != std::end(kTabPages);
  if (isTabPage) history_.clear();

  const bool wasForChoosing = !history_.empty() && Screens::pageOptions(history_.back()).isForChoosing;
  if (wasForChoosing) history_.pop_back();

  // If the page is in the history already, removes it and all pages after it.
  const auto formerPlace = std::ranges::find(history_, id);
  history_.erase(formerPlace, history_.end());
  history_.push_back(id);
}

void CInterfaceLayer::goBack() {
  if (history_.empty()) return Game::OpenInterface(Page::Hub);

  const int shownPage = history_.back();
  const int fixedTarget = Screens::pageOptions(shownPage).back;
  history_.pop_back();
  if (fixedTarget != 0) return Game::OpenInterface(fixedTarget);
  Game::OpenInterface(history_.empty() ? Page::Hub : history_.back());
}

// Returns the index of the tab that is highlighted while a page is shown: the page's own tab, or that of the last page
// in the history that has one. If there is none, returns the tab of the hub.
int CInterfaceLayer::tabOf(int id) const {
  const int ownTab = Screens::pageOptions(id).tab;
  if (ownTab != PageOptions::kTabOfPreviousPage) return ownTab;

  for (const int formerId : std::views::reverse(history_)) {
    const int tab = Screens::pageOptions(formerId).tab;
    if (tab != PageOptions::kTabOfPreviousPage) return tab;
  }
  constexpr int kHubTab = 0;
  return kHubTab;
}

void CInterfaceLayer::showBarsOf(int id) const {
  g_RootScene->HideBars();
  const PageOptions options = Screens::pageOptions(id);
  if (options.title != 0) {
    g_RootScene->ShowPageBars(options.title, tabOf(id));
    return;
  }

  const bool hasOwnTab = options.tab != PageOptions::kTabOfPreviousPage;
  if (!hasOwnTab) return;

  // The index of the tab is also the mode of the player's card: the card is visible at tab 0 and hidden at tab 1.
  g_RootScene->ShowMainTopLayer();
  g_RootScene->ShowRoleInfoLayer(options.tab);
  g_RootScene->ShowMainBottomLayer(options.tab);
}

}  // namespace Halvorn::Game
