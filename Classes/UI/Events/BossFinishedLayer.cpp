#include "Classes/UI/Events/BossFinishedLayer.h"

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Celebration.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Events/BossPage.h"

namespace Halvorn {

using Data::g_events;

CBossFinishedLayer::CBossFinishedLayer() {
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    if (g_pHuodongLayer) g_pHuodongLayer->showBoss(Page::WorldBossIntro);
    removeFromParent();
  });
}

void CBossFinishedLayer::onNodeLoaded() {
  m_pTtfKillerName->setText(g_events.BossKillerName);
  shrinkToWidth(m_pTtfKillerName, 250);
  if (const WorldBossDataInfo* boss = currentBoss()) m_pTtfBossName->setText(boss->name);
  m_pRotateLight->run(engine::act::forever(engine::act::rotateBy(5, 360)));
  scheduleOnce(&CBossFinishedLayer::cfSuccessTip, 1);
  g_events.vBossRank.clear();  // the last one is on its way
}

void CBossFinishedLayer::updateLayer() {
  constexpr uint32_t kWithReward = 551;
  const auto& ranking = g_events.vBossRank;
  const engine::Ref<engine::Label> results[] = {m_pTtfMyDamage, m_pTtfMyRank, m_pTtfMyHeraldry, m_pTtfMyRealm};
  if (ranking.size() < 2 || ranking[1].roleId == 0) {
    for (const auto& result : results) {
      result->setText("---");
    }
    return;
  }
  const GameNet::_str_worldboss_info kill = ranking[0], own = ranking[1];
  const auto showReward = [&](const engine::Ref<engine::Label>& label, uint32_t earned, uint32_t forTheKill) {
    if (own.roleId == kill.roleId) return setText(label, kWithReward, earned, forTheKill);
    label->setText(std::to_string(earned));
  };
  m_pTtfMyDamage->setText(std::to_string(own.damage));
  m_pTtfMyRank->setText(bossRankText(own.rank));
  showReward(m_pTtfMyHeraldry, own.heraldry, kill.heraldry);
  showReward(m_pTtfMyRealm, own.realmPoints, kill.realmPoints);
}

void CBossFinishedLayer::cfSuccessTip(float) {
  if (Data::g_people.lastLevelReport.level < Data::g_player.level) return;  // the new level will be celebrated
  playVictoryAnimation(*this);
}

}  // namespace Halvorn
