/*
 * Runs what both boss screens share: a tick that refreshes the labels and changes screens when the
 * countdown passes zero, the ranking requests, and the sign-up for automatic attacks. Background
 * refreshes and taps ask for the ranking through the same function, so each sets
 * g_events.IsShowDamageRank just before its request to decide whether the reply opens the popup.
 */
#include "Classes/UI/Events/BossPage.h"

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/WorldBoss.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Events/BossFinishedLayer.h"
#include "Classes/UI/Events/BossInfo.h"
#include "Classes/UI/Events/BossRankLayer.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t needsVipLevelOrLevel = 1234;
}

}  // namespace

CBossPage::CBossPage(Page::Id page) : page_(page) {
  onClick("OnBtn_Boss_Rank", &CBossPage::OnBtn_Boss_Rank);
  onClick("On_Help_Click", [](engine::Node*) {
    constexpr uint64_t kWorldBossTopic = 6;
    playClickSound();
    Screens::openSharedPopup(Screens::SharedPopup::Help, kWorldBossTopic);
  });
}

bool CBossPage::isStandalonePage() const {
  const auto* parentOfPages = Game::g_RootScene->interfaceLayer();
  return parent() == parentOfPages;
}

void CBossPage::onEnter() {
  CGameLayer::onEnter();
  // The parent is known only once the screen is in the tree, so this check can't move to the
  // constructor.
  ground->setVisible(isStandalonePage());
  schedule(&CBossPage::onSecondPassed, {.interval = 1});
}

void CBossPage::onSecondPassed(float) {
  updateLayer();
  // Must stay last, because it can replace this very screen.
  openDueScreen();
}

// Opens the other screen of the boss if he has just appeared or has been killed. In the adventure hub, this replaces
// the content of the tab.
void CBossPage::openDueScreen() const {
  const bool isBossAwaited = g_events.iBossHuodongCountdown > 0;
  const Page::Id duePage = isBossAwaited ? Page::WorldBossIntro : Page::WorldBoss;
  const bool isAlreadyOpen = duePage == page_;
  // A screen behind another tab must not switch, or it would change what the player is looking at.
  if (isAlreadyOpen || !isShown()) return;

  if (isStandalonePage()) {
    Game::OpenInterface(duePage);
  } else if (g_pHuodongLayer) {
    g_pHuodongLayer->showBoss(duePage);
  }
}

// --- The ranking ---

void CBossPage::requestData() {
  const bool isBehindOtherTab = !isShown();
  if (isBehindOtherTab) return;
  g_events.IsShowDamageRank = false;  // the reply only updates the labels, and opens no popup
  GameNet::requestBossRanking();
}

void CBossPage::OnBtn_Boss_Rank() {
  // Returns before the flag changes, so a tap during a wait has no effect on the request under
  // way.
  if (isWaitingForReply()) return;
  playClickSound();
  g_events.IsShowDamageRank = true;  // the reply's handler calls showBossRanking
  GameNet::requestBossRanking(GameNet::Wait::SpinnerAfterSecond);
}

void showBossRanking() {
  const auto* page = findOpenScreen<CBossPage>();
  const auto* finishedPopup = findOpenScreen<CBossFinishedLayer>();
  // Checked again on arrival, since the player can leave or open the popup while the reply is on
  // its way.
  const bool isPlayerHere = (page && page->isShown()) || (finishedPopup && finishedPopup->isShown());
  const bool isAlreadyOpen = findOpenScreen<CBossRankLayer>() != nullptr;
  if (isPlayerHere && !isAlreadyOpen) openPopup<CBossRankLayer>();
}

// --- Automatic attacks ---

void CBossPage::toggleAutomaticAttacks() {
  const WorldBossData* rules = findBossRules();
  if (isWaitingForReply() || !rules) return;
  playClickSound();

  // Either level is enough: if the rules say VIP 3 or level 40, a player with VIP 0 and level 40
  // passes. The combat power below is required in addition.
  const bool hasRequiredLevel = g_player.vipLevel >= rules->vipLevel || g_player.level >= rules->level;
  if (!hasRequiredLevel) return showTip(texts::needsVipLevelOrLevel, rules->vipLevel, rules->level);
  if (!requireBossCombatPower()) return;

  const bool isSignedUp = g_player.isWorldBossAutomatic != 0;
  GameNet::requestAutomaticBossAttacks(!isSignedUp);
}

}  // namespace Halvorn
