#include "Classes/UI/Events/BossPage.h"

#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/WorldBoss.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Events/BossFinishedLayer.h"
#include "Classes/UI/Events/BossRankLayer.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t tooWeak = 365, levelTooLow = 1234;
}

}  // namespace

const WorldBossDataInfo* currentBoss() { return tables().worldBossList.getWorldBossList(g_events.iBossId); }

std::string bossRankText(uint32_t rank) {
  constexpr uint32_t kUnranked = ~0u;
  return rank == 0 || rank == kUnranked ? "---" : std::to_string(rank);
}

bool isStrongEnoughForBoss() {
  const auto* rules = tables().worldBossData.getWorldBossConfig();
  if (rules && g_player.LeadHeroCombatPower() >= rules->power) return true;
  showTip(texts::tooWeak);
  return false;
}

void showBossRanking() {
  const auto isShown = [](const engine::Node* screen) { return screen && screen->isShown(); };
  if (!isShown(findOpenScreen<CBossPage>()) && !isShown(findOpenScreen<CBossFinishedLayer>())) return;
  if (!findOpenScreen<CBossRankLayer>()) openPopup<CBossRankLayer>();
}

CBossPage::CBossPage() {
  onClick("OnBtn_Boss_Rank", &CBossPage::OnBtn_Boss_Rank);
  onClick("On_Help_Click", [](engine::Node*) {
    constexpr uint64_t kTopic = 6;
    playClickSound();
    Screens::openSharedPopup(Screens::SharedPopup::Help, kTopic);
  });
}

bool CBossPage::isPage() const { return parent() == Game::g_RootScene->interfaceLayer(); }

void CBossPage::openPage(int page) const {
  if (!isShown()) return;
  if (isPage()) return Game::OpenInterface(page);
  if (g_pHuodongLayer) g_pHuodongLayer->showBoss(page);
}

void CBossPage::onEnter() {
  CGameLayer::onEnter();
  ground->setVisible(isPage());
  schedule(&CBossPage::everySecond, {.interval = 1});
}

void CBossPage::requestData() {
  if (!isShown()) return;  // behind another tab of the adventure hub
  g_events.IsShowDamageRank = false;
  GameNet::requestBossRanking();
}

void CBossPage::everySecond(float) {
  updateLayer();
  goOn();
}

void CBossPage::OnBtn_Boss_Rank() {
  if (isWaitingForReply()) return;
  playClickSound();
  g_events.IsShowDamageRank = true;
  GameNet::requestBossRanking(GameNet::Wait::SpinnerAfterSecond);
}

void CBossPage::applyOrWithdraw() {
  const auto* rules = tables().worldBossData.getWorldBossConfig();
  if (isWaitingForReply() || !rules) return;
  playClickSound();
  if (g_player.vipLevel < rules->vipLevel && g_player.level < rules->level) {
    return showTip(texts::levelTooLow, rules->vipLevel, rules->level);
  }
  if (isStrongEnoughForBoss()) GameNet::requestAutomaticBossAttacks(!g_player.isWorldBossAutomatic);
}

}  // namespace Halvorn
