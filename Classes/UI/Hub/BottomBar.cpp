#include "Classes/UI/Hub/BottomBar.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

enum Tab { Home, Story, Heroes, Bag, Skills, Items };
constexpr int kPages[] = {Page::Hub, Page::Battle, Page::Heroes, Page::Bag, Page::Skills, Page::Bag};
constexpr float kChosenScale = 1.12f;

}  // namespace

CMainBottomLayer::CMainBottomLayer() { enableTouch(0, kSwallowsTouches); }

void CMainBottomLayer::onNodeLoaded() {
  for (const auto& tab : tabs_) {
    tab->setTouchable(false);  // the bar takes the touches itself
  }
}

void CMainBottomLayer::onEnter() {
  CGameLayer::onEnter();
  highlightBtn(Home);
  UpdateBlinkEfect();
}

void CMainBottomLayer::highlightBtn(int chosen) {
  Logger::LogInfo("highlightBtn  %d", chosen);
  if (chosen < 0 || chosen >= kTabs) return;
  for (int i = 0; i < kTabs; ++i) {
    const auto& tab = tabs_[static_cast<size_t>(i)];
    tab->setHighlighted(i == chosen);
    tab->setScale(i == chosen ? kChosenScale : 1);
    if (i == chosen) m_pHole->setX(tab->x());
  }
}

void CMainBottomLayer::UpdateBlinkEfect() {
  const bool isFull = !Data::hasRoomForEquipment();
  setMarker(tabs_[Bag], Marker::Glow, isFull);
  setMarker(tabs_[Bag], Marker::RedPoint, isFull);
  setMarker(tabs_[Heroes], Marker::Glow, Data::hasBetterEquip(Data::kAnyEquipKind));
}

int CMainBottomLayer::tabAt(const engine::Touch& touch) const {
  for (int i = 0; i < kTabs; ++i) {
    const auto& tab = tabs_[static_cast<size_t>(i)];
    if (tab->isVisible() && isInsideTouch(touch, tab)) return i;
  }
  return -1;
}

bool CMainBottomLayer::onTouchBegan(engine::Touch& touch) { return !isReincarnationOpen() && tabAt(touch) >= 0; }
void CMainBottomLayer::onTouchEnded(engine::Touch& touch) {
  const int tab = tabAt(touch);
  if (tab >= 0) open(tab);
}

void CMainBottomLayer::open(int tab) {
  if (tab == Skills && isWaitingForReply()) return;
  playClickSound();
  if (tab == Heroes) {
    Data::forgetBetterEquip(Data::kAnyEquipKind);
    UpdateBlinkEfect();
    if (g_pHerolayer) g_pHerolayer->clearFlag();
  }
  if (tab == Story) completeGuideAction(GuideAction::OpenBattles);
  Game::CRootScene& root = *Game::g_RootScene;
  closeCrossRealm();
  root.OpenInterface(kPages[tab]);
  if (Game::shownPageId() != kPages[tab]) return;  // there is no such page yet
  if (tab == Home) root.ShowRoleInfoLayer(0);
  if (auto* bag = findOpenScreen<CPackageLayer>())
    bag->open(tab == Items ? CPackageLayer::Items : CPackageLayer::Equipment);
  highlightBtn(tab);
}

}  // namespace Halvorn
