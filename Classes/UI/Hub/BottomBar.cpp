#include "Classes/UI/Hub/BottomBar.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {

CMainBottomLayer::CMainBottomLayer() { enableTouch(0, kSwallowsTouches); }

void CMainBottomLayer::onNodeLoaded() {
  for (const auto& button : tabButtons_) {
    button->setTouchable(false);  // the bar handles the touches itself
  }
}

void CMainBottomLayer::onEnter() {
  CGameLayer::onEnter();
  highlightBtn(Home);
  UpdateBlinkEfect();
}

void CMainBottomLayer::highlightBtn(int highlightedTab) {
  constexpr float kHighlightedScale = 1.12f;
  Logger::LogInfo("highlightBtn  %d", highlightedTab);
  if (highlightedTab < 0 || highlightedTab >= kTabCount) return;

  for (int tab = 0; tab < kTabCount; ++tab) {
    const auto& button = tabButtons_[static_cast<size_t>(tab)];
    const bool isHighlighted = tab == highlightedTab;
    button->setHighlighted(isHighlighted);
    button->setScale(isHighlighted ? kHighlightedScale : 1);
    if (isHighlighted) m_pHole->setX(button->x());
  }
}

void CMainBottomLayer::UpdateBlinkEfect() {
  const bool isBagFull = !Data::hasRoomForEquipment();
  setMarker(tabButtons_[Equipment], Marker::Glow, isBagFull);
  setMarker(tabButtons_[Equipment], Marker::RedPoint, isBagFull);

  const bool hasBetterPiece = Data::hasBetterEquip(Data::kAnyEquipKind);
  setMarker(tabButtons_[Heroes], Marker::Glow, hasBetterPiece);
}

// --- Taps ---

int CMainBottomLayer::tabAt(const engine::Touch& touch) const {
  for (int tab = 0; tab < kTabCount; ++tab) {
    const auto& button = tabButtons_[static_cast<size_t>(tab)];
    if (button->isVisible() && isInsideTouch(touch, button)) return tab;
  }
  return kNoTab;
}

bool CMainBottomLayer::onTouchBegan(engine::Touch& touch) {
  const bool isCovered = isReincarnationOpen();
  return !isCovered && tabAt(touch) != kNoTab;
}

void CMainBottomLayer::onTouchEnded(engine::Touch& touch) {
  const int tab = tabAt(touch);
  if (tab != kNoTab) openTab(tab);
}

void CMainBottomLayer::openTab(int tab) {
  // In the order of Tab.
  constexpr int kPages[] = {Page::Hub, Page::Battle, Page::Heroes, Page::Bag, Page::Skills, Page::Bag};
  constexpr int kShowCard = 0;  // see PlayerCard::ChangeShowMode

  if (tab == Skills && isWaitingForReply()) return;  // the other tabs still work
  playClickSound();

  if (tab == Heroes) updateMarkersOfHeroes();
  if (tab == Battles) completeGuideAction(GuideAction::OpenBattles);
  closeSeasonPopup();

  const int pageId = kPages[tab];
  Game::g_RootScene->OpenInterface(pageId);

  // The page may have failed to load, or may have opened another page at once.
  const bool isPageShown = Game::shownPageId() == pageId;
  if (!isPageShown) return;

  if (tab == Home) Game::g_RootScene->ShowRoleInfoLayer(kShowCard);  // the season may have hidden the card
  if (auto* bag = findOpenScreen<CPackageLayer>()) {
    bag->open(tab == Items ? CPackageLayer::Items : CPackageLayer::Equipment);
  }
  highlightBtn(tab);
}

// Removes the marker for better equipment from the tab of the heroes. If the page of the heroes is open, shows the
// markers on its equipment slots again, even where the player has already tapped.
void CMainBottomLayer::updateMarkersOfHeroes() {
  Data::forgetBetterEquip(Data::kAnyEquipKind);
  UpdateBlinkEfect();
  if (g_pHerolayer) g_pHerolayer->clearFlag();
}

}  // namespace Halvorn
