#include "Classes/UI/Events/BossDetailLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Events/BossFinishedLayer.h"
#include "Classes/UI/Events/BossHurtLayer.h"
#include "Classes/UI/Events/BossInfo.h"
#include "Classes/UI/Events/DailyTasks.h"
#include "engine/Device.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;
using GameNet::Request, GameNet::Wait;

enum WorldBossRequest : uint8_t { BuyRevival = 4, BuyInspiration = 5 };

namespace texts {
constexpr uint32_t coolDown = 87, tooFewIngotsToRevive = 539, tooFewIngotsToInspire = 540, automaticIsOn = 818,
                   automaticIsOff = 819, isAttackingAutomatically = 820, confirmInspiration = 821, confirmRevival = 822,
                   fullyInspired = 830, fewerRewards = 2221;
}

// Name of a timer that starts with the player's attack. While it runs, he can't attack again. It ends when the server
// reports an attack of any player, or after two seconds.
constexpr const char* kAttackTimer = "attack";

bool isBossAlive() { return g_events.iBossRemainHp > 0; }
bool isCoolingDown() { return g_events.iBossBattleCountdown > 0; }

// Returns the boss's life in percent. As long as he is alive, the result is at least 1, so that the bar doesn't look
// empty.
float lifePercent(int life, int maxLife) {
  constexpr float kLeastVisible = 1;
  if (life <= 0 || maxLife <= 0) return 0;
  const float percent = 100.0f * static_cast<float>(life) / static_cast<float>(maxLife);
  return std::clamp(percent, kLeastVisible, 100.0f);
}

// Returns the question before a purchase. It begins with a warning if further attacks bring fewer rewards, because the
// player has already made his first ten attacks of the day.
std::string withRewardWarning(const std::string& question) {
  constexpr int kWellRewardedAttacks = 10;
  const int attacksToday = timesDoneToday(DailyTask::WorldBoss);
  if (attacksToday < kWellRewardedAttacks) return question;
  return formatText("%s\n%s", GameString(texts::fewerRewards), question);
}

// --- Purchases ---

void buyRevival(int32_t price) {
  Request(19, BuyRevival, 4).I32(g_events.iBossId).Send();
  report("BOSS战复活1次");
  analytics::reportPurchase("BOSS战复活", 1, price);
}

void buyInspiration(int64_t price) {
  Request(19, BuyInspiration, 8)
      .I32(g_events.iBossId)
      .I32(1)  // unknown meaning; the test servers ignore it
      .Send(Wait::SpinnerAfterSecond);
  report("BOSS战鼓舞1次");
  analytics::reportPurchase("BOSS战鼓舞", 1, static_cast<double>(price));
}

}  // namespace

CBossDetailLayer::CBossDetailLayer() : CBossPage(Page::WorldBoss) {
  onClick("OnBtn_Boss_Attack", &CBossDetailLayer::OnBtn_Boss_Attack);
  onClick("OnBtn_Boss_Revive", &CBossDetailLayer::OnBtn_Boss_Revive);
  onClick("OnBtn_Boss_Inspire", &CBossDetailLayer::OnBtn_Boss_Inspire);
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    toggleAutomaticAttacks();
    // The tap has changed the tick of the checkbox. updateLayer undoes this until the server has confirmed the change.
    updateLayer();
  });
}

void CBossDetailLayer::onEnter() {
  CBossPage::onEnter();
  // Removes old reports of attacks. Normally, each report removes itself after two seconds, but its timer pauses while
  // the screen isn't shown.
  attackReports_->removeAllChildren();
}

// --- What the screen shows ---

void CBossDetailLayer::updateLayer() {
  showBoss();
  showOwnResults();
  showAttackButtons();
  showAutomaticAttacks();
}

void CBossDetailLayer::showBoss() {
  const WorldBossDataInfo* boss = findCurrentBoss();
  if (!boss) return;
  m_pBossName->setText(boss->name);
  m_pBossLevel->setText(std::to_string(boss->level));
  m_pTtfRemainHp->setText(formatText("%d/%d", g_events.iBossRemainHp, boss->maxLife));
  m_pHpBar->setPercent(lifePercent(g_events.iBossRemainHp, boss->maxLife));
}

void CBossDetailLayer::showOwnResults() {
  m_pTtfSumDamage->setText(std::to_string(g_events.BossMySumDamage));
  m_pTtfAtkTimes->setText(std::to_string(g_events.BossMyBattleTimes));
  m_pTtfRank->setText(formatBossRank(static_cast<uint32_t>(g_events.BossMyRank)));

  const WorldBossData* rules = findBossRules();
  const int64_t bonusPercent = rules ? int64_t{rules->inspireBonus} * g_events.iBossInspireTimes : 0;
  m_pInspirePercent->setText(formatText("+%d%%", bonusPercent));
}

void CBossDetailLayer::showAttackButtons() {
  m_pBtnAttack->setVisible(!isCoolingDown());
  m_pBtnRevive->setVisible(isCoolingDown());
  m_pRemainTimes->setVisible(isCoolingDown());
  m_pRemainTimes->setText(formatText("%s：%d s", GameString(texts::coolDown), g_events.iBossBattleCountdown));
}

void CBossDetailLayer::showAutomaticAttacks() {
  constexpr engine::Color kWhite{255, 255, 255}, kGrey{166, 166, 166};
  const bool isOffered = areAutomaticBossAttacksOffered();
  m_pAutoBattleNode->setVisible(isOffered);
  m_pAutoBattleNode2->setVisible(!isOffered);

  const bool isSignedUp = g_player.isWorldBossAutomatic != 0;
  m_pBtnSelect->setChecked(isSignedUp);
  setText(m_pAutoBattleStatus, isSignedUp ? texts::automaticIsOn : texts::automaticIsOff);
  m_pAutoBattleStatus->setColor(isSignedUp ? kWhite : kGrey);
}

// --- Messages ---

void CBossDetailLayer::updateHp() {
  unschedule(kAttackTimer);  // the wait for a result is over
  updateLayer();

  // Clears the name in the model, because the screen shows each attack only once.
  const std::string attackerName = std::exchange(g_events.BossHurtName, "");
  if (attackerName.empty()) return;

  // The report appears at a random place in this area.
  constexpr engine::Point kAreaCorner{30, 430};
  constexpr engine::Size kAreaSize{200, 90};
  const auto attackReport = createFromLayout<CBossHurtLayer>("layout/hd/BossHurtLayer.layout");
  attackReport->setPosition(kAreaCorner.x + kAreaSize.width * engine::randomFloat(),
                            kAreaCorner.y + kAreaSize.height * engine::randomFloat());
  attackReports_->addChild(attackReport);
  attackReport->updateValue(attackerName, g_events.BossDamage);
}

void CBossDetailLayer::inspireClose() {
  constexpr int kInspirationEffect = 905;
  UIExt::playEffect(*this, kInspirationEffect, {240, 400});
}

void CBossDetailLayer::bossFinished() {
  const bool isPopupOpen = Game::g_RootScene->popupNode()->childByTag(CBossFinishedLayer::kPlace.tag) != nullptr;
  if (!isShown() || isPopupOpen) return;

  // The close button of CBossFinishedLayer shows the next boss in the adventure hub, so the hub must be open.
  if (isStandalonePage()) Game::OpenInterface(Page::Adventures);
  openPopup<CBossFinishedLayer>();
}

// --- Buttons ---

void CBossDetailLayer::OnBtn_Boss_Attack() {
  playClickSound();
  if (!findBossRules()) return;  // requireBossCombatPower needs the rules
  if (g_player.isWorldBossAutomatic) return showTip(texts::isAttackingAutomatically);
  if (!requireBossCombatPower()) return;

  const bool isWaitingForResult = isScheduled(kAttackTimer);
  if (isCoolingDown() || isWaitingForResult) return;

  // The timer calls a function that does nothing. Only isScheduled() needs the timer.
  constexpr float kLongestWait = 2;  // seconds
  scheduleOnce(kAttackTimer, kLongestWait, [](float) {});

  constexpr uint16_t kUnknownValue = 0;  // unknown meaning; always 0
  GameNet::Send_NET_GS_BOSS_BATTLE_ENTER(static_cast<uint16_t>(g_events.iBossId), kUnknownValue);
}

void CBossDetailLayer::OnBtn_Boss_Revive() {
  playClickSound();
  if (g_player.isWorldBossAutomatic) return showTip(texts::isAttackingAutomatically);
  const WorldBossData* rules = findBossRules();
  if (!rules || !isCoolingDown()) return;

  const int32_t price = rules->revivePrice;
  if (!requireIngots(price, texts::tooFewIngotsToRevive)) return;
  showConfirmationBox({.text = withRewardWarning(gameText(texts::confirmRevival, price)),
                       .titlePicture = "texture/picture/lb_title_revive.png",
                       .isStillNeeded = [] { return isBossAlive() && isCoolingDown(); },
                       .yes = [price] { buyRevival(price); }});
}

void CBossDetailLayer::OnBtn_Boss_Inspire() {
  playClickSound();
  const WorldBossData* rules = findBossRules();
  if (!rules) return;
  if (g_player.isWorldBossAutomatic) return showTip(texts::isAttackingAutomatically);
  if (g_events.iBossInspireTimes >= rules->maxInspirations) return showTip(texts::fullyInspired);

  // Each further inspiration costs more.
  const int64_t price = rules->inspirePrice * (int64_t{g_events.iBossInspireTimes} + 1);
  if (!requireIngots(price, texts::tooFewIngotsToInspire)) return;
  showConfirmationBox({.text = withRewardWarning(gameText(texts::confirmInspiration, price, rules->inspireBonus)),
                       .titlePicture = "texture/picture/lb_title_comeon.png",
                       .isStillNeeded = isBossAlive,
                       .yes = [price] { buyInspiration(price); }});
}

}  // namespace Halvorn
