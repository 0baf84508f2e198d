#include "Classes/UI/Hub/BottomBar.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

constexpr int kPages[] = {8, 20, 9, 24, 27, 24};
constexpr int kHome = 0, kBag = 3;
constexpr int kPriority = -9;
constexpr float kChosenScale = 1.12f;

}  // namespace

CMainBottomLayer* g_pMainBottom = nullptr;

CMainBottomLayer::CMainBottomLayer() : open_(g_pMainBottom, this) { enableTouch(kPriority, true); }

void CMainBottomLayer::onNodeLoaded() {
  tabs_ = {m_pBtnHome, m_pBtnStroy, m_pBtnZhuangbei, m_pBtnBaoguo, m_pBtnWugong, m_pBtnHuoban};
  for (const auto& tab : tabs_) {
    if (tab) tab->setTouchable(false);  // the bar takes the touches itself
  }
}

void CMainBottomLayer::onEnter() {
  CGameLayer::onEnter();
  highlightBtn(kHome);
  UpdateBlinkEfect();
}

void CMainBottomLayer::highlightBtn(int chosen) {
  if (chosen < 0 || chosen >= kTabs) return;
  for (int i = 0; i < kTabs; ++i) {
    const auto& tab = tabs_[static_cast<size_t>(i)];
    if (!tab) continue;
    tab->setHighlighted(i == chosen);
    tab->setScale(i == chosen ? kChosenScale : 1);
    if (i == chosen && m_pHole) m_pHole->setX(tab->x());
  }
}

void CMainBottomLayer::UpdateBlinkEfect() {
  const size_t room = 50 + 10 * static_cast<size_t>(std::max<int>(Data::g_player.bagExpansions, 0));
  setMarker(tabs_[kBag], Data::g_player.GetObjects(Data::EType::Equip).size() >= room);
}

int CMainBottomLayer::tabAt(const engine::Touch& touch) const {
  for (int i = 0; i < kTabs; ++i) {
    const auto& tab = tabs_[static_cast<size_t>(i)];
    if (tab && tab->isVisible() && isInsideTouch(touch, tab)) return i;
  }
  return -1;
}

bool CMainBottomLayer::onTouchBegan(engine::Touch& touch) { return tabAt(touch) >= 0; }
void CMainBottomLayer::onTouchEnded(engine::Touch& touch) {
  const int tab = tabAt(touch);
  if (tab >= 0) open(tab);
}

void CMainBottomLayer::open(int tab) {
  if (!Data::g_canTouchBack || Data::g_DisableMainLayer) return;
  click();
  Game::OpenInterface(kPages[tab]);
  // A page that is not there yet leaves the player where he was.
  if (Game::g_RootScene->shownInterface() == kPages[tab]) highlightBtn(tab);
}

}  // namespace Halvorn
