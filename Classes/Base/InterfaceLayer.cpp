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
namespace {

bool isInterfaceId(int id) { return id >= 1 && id <= Page::kLastId; }

}  // namespace

// --- The cache ---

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
  if (id == _EnabledLayer) {
    _EnabledLayer = 0;
    g_RootScene->HideBars();
  }

  const engine::Ref<engine::Node> page = std::exchange(_InterfaceLayers[id], nullptr);
  if (!page) return;
  page->removeFromParent();
  page->cleanUp();
  if (auto* screen = dynamic_cast<CGameLayer*>(page.get())) screen->ReleaseRelative();
}

// --- The shown page ---

void CInterfaceLayer::switchTo(int id) {
  if (id == _EnabledLayer) return;
  if (!HALVORN_CHECK(isInterfaceId(id), "CInterfaceLayer::switchTo InTag>0&&InTag<UILT_Max")) return;
  const engine::Ref<engine::Node> page = _InterfaceLayers[id];
  if (!HALVORN_CHECK(page, "CInterfaceLayer::switchTo _InterfaceLayers[InTag]")) return;

  Logger::LogNotice("shows page %d, %s", id, pageLayout(id));
  engine::director().touches().ignoreRepeatedTaps();
  const int formerId = std::exchange(_EnabledLayer, id);
  addToHistory(id);
  hidePage(formerId);

  // The bars come before the page, because its onEnter may change them.
  showBarsOf(id);
  if (id == Page::Battle) page->setX(0);
  if (!page->parent()) addChild(page);

  // The page's onEnter may have opened another page at once.
  const bool isStillShown = id == _EnabledLayer;
  if (isStillShown) callScreens(page, &CGameLayer::updateLayer);
}

void CInterfaceLayer::hidePage(int id) {
  constexpr int kHubMusic = 0;
  if (id == 0) return;
  if (id == Page::GuildHall) Sound::playMusic(kHubMusic);  // the guild hall has music of its own
  if (id == Page::Battle) {
    _InterfaceLayers[id]->setX(kHiddenBattleX);
  } else {
    // Without clean-up, the page's timers and actions only pause until the page is shown again.
    _InterfaceLayers[id]->removeFromParent(engine::Node::CleanUp::No);
  }
}

void CInterfaceLayer::addToHistory(int id) {
  // The pages of the tabs begin a new history.
  constexpr int kTabPages[] = {Page::Hub, Page::Battle, Page::Heroes, Page::Bag, Page::Skills};
  const bool isTabPage = std::ranges::find(kTabPages, id) != std::end(kTabPages);
  if (isTabPage) history_.clear();

  const bool hasChosen = !history_.empty() && Screens::pageOptions(history_.back()).isForChoosing;
  if (hasChosen) history_.pop_back();

  // Opening a page of the history again leads back to it.
  history_.erase(std::ranges::find(history_, id), history_.end());
  history_.push_back(id);
}

void CInterfaceLayer::goBack() {
  int target = Page::Hub;
  if (!history_.empty()) {
    const int fixedTarget = Screens::pageOptions(history_.back()).back;
    history_.pop_back();
    if (fixedTarget != 0) {
      target = fixedTarget;
    } else if (!history_.empty()) {
      target = history_.back();
    }
  }
  Game::OpenInterface(target);
}

// Returns the index of the tab that is highlighted with a page. Returns kTabOfPageBefore if neither the page nor the
// history has a tab.
int CInterfaceLayer::tabOf(int id) const {
  const int ownTab = Screens::pageOptions(id).tab;
  if (ownTab != PageOptions::kTabOfPageBefore) return ownTab;

  for (const int formerId : std::views::reverse(history_)) {
    const int tab = Screens::pageOptions(formerId).tab;
    if (tab != PageOptions::kTabOfPageBefore) return tab;
  }
  return PageOptions::kTabOfPageBefore;
}

void CInterfaceLayer::showBarsOf(int id) const {
  g_RootScene->HideBars();
  const PageOptions options = Screens::pageOptions(id);
  const int tab = tabOf(id);
  if (options.title != 0) return g_RootScene->ShowPageBars(options.title, std::max(tab, 0));
  if (options.tab == PageOptions::kTabOfPageBefore) return;

  g_RootScene->ShowMainTopLayer();
  const int cardMode = tab;  // the card shows in mode 0, at the hub's tab, and is hidden in mode 1, at the battles' tab
  g_RootScene->ShowRoleInfoLayer(cardMode);
  g_RootScene->ShowMainBottomLayer(tab);
}

}  // namespace Halvorn::Game
