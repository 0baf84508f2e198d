#include "Classes/UI/Events/BossIntroLayer.h"

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

using Data::g_events;

std::string clockText(int seconds) {
  const int days = seconds / 86400;
  const std::string rest = formatText("%02d:%02d:%02d", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
  return days > 0 ? std::to_string(days) + ":" + rest : rest;
}

}  // namespace

CBossIntroLayer::CBossIntroLayer() {
  onClick("On_Open_Click", [this](engine::Node*) { applyOrWithdraw(); });
}

void CBossIntroLayer::updateLayer() {
  m_pTtfCountdown->setText(clockText(std::max(0, g_events.iBossHuodongCountdown)));
  if (const WorldBossDataInfo* boss = currentBoss()) {
    m_pBossName->setText(boss->name);
    m_pBossHp->setText(std::to_string(boss->maxLife));
    m_plbBossLevel->setText(std::to_string(boss->level));
  }
  const auto& ranking = g_events.vBossRank;
  const bool isKilled = !ranking.empty() && ranking[0].roleId != 0;
  m_pLastKiller->setText(isKilled ? GameNet::textOf(ranking[0].name) : "-------");
  shrinkToWidth(m_pLastKiller, 200);

  const auto* rules = tables().worldBossData.getWorldBossConfig();
  const bool isApplied = Data::g_player.isWorldBossAutomatic != 0;
  m_pAtuoBattleNode->setVisible(rules && Data::g_player.vipLevel >= rules->autoVipLevel);
  m_pBtnOpen->setVisible(!isApplied);
  m_pOpened->setVisible(isApplied);
}

void CBossIntroLayer::goOn() {
  if (g_events.iBossHuodongCountdown <= 0) openPage(Page::WorldBoss);
}

}  // namespace Halvorn
