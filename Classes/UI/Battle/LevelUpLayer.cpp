#include "Classes/UI/Battle/LevelUpLayer.h"

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Sound.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Campaign/BattleOffLineResultLayer.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

// Name of the timer that repeatedly checks whether the flash for a new level can be shown.
constexpr const char* kTimer = "new level";

// Returns whether the flash for a new level has to wait.
bool isPlayerBusy() {
  // The tips about the rewards that have brought the new level are often in the same place as the flash.
  const bool isShowingRewards = g_pTipsMulLayer && g_pTipsMulLayer->isShowingLines();

  // These popups report battles that the player hasn't watched, and announce a new function of the game.
  const bool isPopupOpen = findOpenScreen<CBattleOffLineResultLayer>() || findOpenScreen<COpenFunctionLayer>();

  // During a battle, the flash would reveal the victory. It isn't needed after the battle, because the report of the
  // new level opens then.
  const bool isWatchingBattle = Game::shownPageId() == Page::Battle && g_pBattleLayer && g_pBattleLayer->isPlaying();
  return isShowingRewards || isPopupOpen || isWatchingBattle;
}

void showFlash() {
  constexpr int kAbovePopups = 10001;
  constexpr float kSeconds = 4;
  const auto flash = engine::readLayout("layout/LevelUpLayer.layout");
  if (!flash) return;
  flash->scheduleOnce("gone", kSeconds, [raw = flash.get()](float) { raw->removeFromParent(); });
  Game::g_RootScene->addChild(flash, kAbovePopups);
}

// Called repeatedly until the flash for a new level can be shown.
void showFlashWhenPossible(float) {
  if (isPlayerBusy()) return;
  Game::g_RootScene->unschedule(kTimer);
  const bool isReportOpen = findOpenScreen<CPlayerShengJiLayer>() != nullptr;
  const bool isFlashOpen = findOpenScreen<CLevelUpLayer>() != nullptr;
  if (!isReportOpen && !isFlashOpen) showFlash();
}

}  // namespace

void CLevelUpLayer::onEnter() {
  using namespace engine::act;
  CGameLayer::onEnter();
  enableTouch();
  Sound::playEffect("sound/s_use_prop.mp3");
  m_pLight->run(forever(rotateBy(5, -360)));
  m_lbLevelUp->setScale(0.1f);
  m_lbLevelUp->run(sequence(scaleTo(0.25f, 1.5f), delay(0.5f), scaleTo(0.25f, 1)));
}

bool CLevelUpLayer::onTouchBegan(engine::Touch&) {
  constexpr bool kClaimsTouch = false;
  removeFromParent();
  return kClaimsTouch;
}

void flashNewLevel() {
  constexpr float kSecondsBetweenChecks = 0.25f;
  Game::g_RootScene->schedule(kTimer, showFlashWhenPossible, {.interval = kSecondsBetweenChecks});
}

void cancelNewLevelFlash() {
  Game::g_RootScene->unschedule(kTimer);
  if (g_pLevelUpLayer) g_pLevelUpLayer->removeFromParent();
}

}  // namespace Halvorn
