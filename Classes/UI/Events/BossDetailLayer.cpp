#include "Classes/UI/Events/BossDetailLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Events/BossFinishedLayer.h"
#include "Classes/UI/Events/BossHurtLayer.h"
#include "engine/Device.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t rest = 87, reviveTooDear = 539, inspireTooDear = 540, applied = 818, notApplied = 819,
                   fightsByHimself = 820, inspire = 821, revive = 822, fullyInspired = 830, lessPaid = 2221;
}

constexpr const char* kAttack = "attack";  // a pause in which its result is awaited

const WorldBossData* rules() { return tables().worldBossData.getWorldBossConfig(); }

// Whatever is left of the boss can be seen.
float lifePercent(int left, int full) {
  constexpr float kLeast = 1;
  if (left <= 0 || full <= 0) return 0;
  return std::clamp(100.0f * static_cast<float>(left) / static_cast<float>(full), kLeast, 100.0f);
}

bool isStanding() { return g_events.iBossRemainHp > 0; }
bool isResting() { return isStanding() && g_events.iBossBattleCountdown > 0; }

// Whoever pays for more strikes is told when those that bring most are behind him: the first of a day, which one of its
// tasks counts.
std::string beforePaying(const std::string& question) {
  constexpr size_t kTask = 6;
  constexpr int kFirstStrikes = 10;
  const bool isLessPaid = g_events.finishCount[kTask - 1] >= kFirstStrikes;
  return isLessPaid ? GameString(texts::lessPaid) + ("\n" + question) : question;
}

}  // namespace

CBossDetailLayer::CBossDetailLayer() {
  onClick("OnBtn_Boss_Attack", &CBossDetailLayer::OnBtn_Boss_Attack);
  onClick("OnBtn_Boss_Revive", &CBossDetailLayer::OnBtn_Boss_Revive);
  onClick("OnBtn_Boss_Inspire", &CBossDetailLayer::OnBtn_Boss_Inspire);
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    applyOrWithdraw();
    updateLayer();  // the tick waits for the answer
  });
}

void CBossDetailLayer::onEnter() {
  CBossPage::onEnter();
  hurts_->removeAllChildren();
}

void CBossDetailLayer::updateLayer() {
  if (const WorldBossDataInfo* boss = currentBoss()) {
    m_pBossName->setText(boss->name);
    m_pBossLevel->setText(std::to_string(boss->level));
    m_pTtfRemainHp->setText(formatText("%d/%d", g_events.iBossRemainHp, boss->maxLife));
    m_pHpBar->setPercent(lifePercent(g_events.iBossRemainHp, boss->maxLife));
  }
  m_pTtfSumDamage->setText(std::to_string(g_events.BossMySumDamage));
  m_pTtfAtkTimes->setText(std::to_string(g_events.BossMyBattleTimes));
  m_pTtfRank->setText(bossRankText(static_cast<uint32_t>(g_events.BossMyRank)));

  const bool rests = g_events.iBossBattleCountdown > 0;
  m_pBtnAttack->setVisible(!rests);
  m_pBtnRevive->setVisible(rests);
  m_pRemainTimes->setVisible(rests);
  m_pRemainTimes->setText(formatText("%s：%d s", GameString(texts::rest), g_events.iBossBattleCountdown));
  const WorldBossData* row = rules();
  m_pInspirePercent->setText(formatText("+%d%%", row ? int64_t{row->inspireBonus} * g_events.iBossInspireTimes : 0));

  const bool mayApply = row && g_player.vipLevel >= row->autoVipLevel, isApplied = g_player.isWorldBossAutomatic != 0;
  m_pAutoBattleNode->setVisible(mayApply);
  m_pAutoBattleNode2->setVisible(!mayApply);
  m_pBtnSelect->setChecked(isApplied);
  setText(m_pAutoBattleStatus, isApplied ? texts::applied : texts::notApplied);
  m_pAutoBattleStatus->setColor(isApplied ? engine::Color{255, 255, 255} : engine::Color{166, 166, 166});
}

void CBossDetailLayer::goOn() {
  if (g_events.iBossHuodongCountdown > 0) openPage(Page::WorldBossIntro);
}

void CBossDetailLayer::updateHp() {
  unschedule(kAttack);
  updateLayer();
  const std::string name = std::exchange(g_events.BossHurtName, "");
  if (name.empty()) return;
  const auto hurt = createFromLayout<CBossHurtLayer>("layout/hd/BossHurtLayer.layout");
  hurt->setPosition(30 + 200 * engine::randomFloat(), 430 + 90 * engine::randomFloat());
  hurts_->addChild(hurt);
  hurt->updateValue(name, g_events.BossDamage);
}

void CBossDetailLayer::inspireClose() {
  constexpr int kEffect = 905;
  UIExt::playEffect(*this, kEffect, {240, 400});
}

void CBossDetailLayer::bossFinished() {
  if (!isShown() || Game::g_RootScene->popupNode()->childByTag(CBossFinishedLayer::kPlace.tag)) return;
  if (isPage()) Game::OpenInterface(Page::Adventures);
  openPopup<CBossFinishedLayer>();
}

void CBossDetailLayer::OnBtn_Boss_Attack() {
  playClickSound();
  if (!rules()) return;
  if (g_player.isWorldBossAutomatic) return showTip(texts::fightsByHimself);
  if (!isStrongEnoughForBoss() || g_events.iBossBattleCountdown > 0 || isScheduled(kAttack)) return;
  scheduleOnce(kAttack, 2, [](float) {});
  GameNet::Send_NET_GS_BOSS_BATTLE_ENTER(static_cast<uint16_t>(g_events.iBossId), 0);
}

void CBossDetailLayer::OnBtn_Boss_Revive() {
  playClickSound();
  const WorldBossData* row = rules();
  if (g_player.isWorldBossAutomatic) return showTip(texts::fightsByHimself);
  if (!row || g_events.iBossBattleCountdown <= 0) return;
  if (!requireIngots(row->revivePrice, texts::reviveTooDear)) return;
  showConfirmationBox({.text = beforePaying(gameText(texts::revive, row->revivePrice)),
                       .titlePicture = "texture/picture/lb_title_revive.png",
                       .isStillNeeded = isResting,
                       .yes = [price = row->revivePrice] {
                         Request(19, 4, 4).I32(g_events.iBossId).Send();
                         report("BOSS战复活1次");
                         analytics::reportPurchase("BOSS战复活", 1, price);
                       }});
}

void CBossDetailLayer::OnBtn_Boss_Inspire() {
  playClickSound();
  const WorldBossData* row = rules();
  if (!row) return;
  if (g_player.isWorldBossAutomatic) return showTip(texts::fightsByHimself);
  if (g_events.iBossInspireTimes >= row->maxInspirations) return showTip(texts::fullyInspired);
  const int64_t price = row->inspirePrice * (int64_t{g_events.iBossInspireTimes} + 1);
  if (!requireIngots(price, texts::inspireTooDear)) return;
  showConfirmationBox({.text = beforePaying(gameText(texts::inspire, price, row->inspireBonus)),
                       .titlePicture = "texture/picture/lb_title_comeon.png",
                       .isStillNeeded = isStanding,
                       .yes = [price] {
                         Request(19, 5, 8).I32(g_events.iBossId).I32(1).Send(Wait::SpinnerAfterSecond);
                         report("BOSS战鼓舞1次");
                         analytics::reportPurchase("BOSS战鼓舞", 1, static_cast<double>(price));
                       }});
}

}  // namespace Halvorn
