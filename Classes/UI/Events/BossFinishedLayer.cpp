#include "Classes/UI/Events/BossFinishedLayer.h"

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Celebration.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Events/BossInfo.h"

namespace Halvorn {
namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t rewardWithKillBonus = 551;
}

}  // namespace

CBossFinishedLayer::CBossFinishedLayer() {
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    auto* adventureHub = g_pHuodongLayer;
    if (adventureHub) adventureHub->showBoss(Page::WorldBossIntro);
    removeFromParent();
  });
}

void CBossFinishedLayer::onNodeLoaded() {
  constexpr float kNameWidth = 250;
  m_pTtfKillerName->setText(g_events.BossKillerName);
  shrinkToWidth(m_pTtfKillerName, kNameWidth);
  if (const WorldBossDataInfo* boss = findCurrentBoss()) m_pTtfBossName->setText(boss->name);

  constexpr float kSecondsPerTurn = 5, kSecondsUntilAnimation = 1;
  m_pRotateLight->run(engine::act::forever(engine::act::rotateBy(kSecondsPerTurn, 360)));
  scheduleOnce(&CBossFinishedLayer::cfSuccessTip, kSecondsUntilAnimation);

  // Removes the old ranking, which lacks the last attack. The client has already requested the final ranking. Until the
  // final ranking arrives, the popup shows no results.
  g_events.vBossRank.clear();
}

void CBossFinishedLayer::updateLayer() {
  const auto* ownRecord = findOwnBossRecord();
  if (!ownRecord) {
    m_pTtfMyDamage->setText(kNoBossResult);
    m_pTtfMyRank->setText(kNoBossResult);
    m_pTtfMyHeraldry->setText(kNoBossResult);
    m_pTtfMyRealm->setText(kNoBossResult);
    return;
  }
  m_pTtfMyDamage->setText(std::to_string(ownRecord->damage));
  m_pTtfMyRank->setText(formatBossRank(ownRecord->rank));

  // The player who has killed the boss has a second record in the ranking, with the additional rewards for the last
  // attack.
  const auto* killer = findBossKiller();
  const bool isPlayerKiller = killer && killer->roleId == ownRecord->roleId;
  if (isPlayerKiller) {
    setText(m_pTtfMyHeraldry, texts::rewardWithKillBonus, ownRecord->heraldry, killer->heraldry);
    setText(m_pTtfMyRealm, texts::rewardWithKillBonus, ownRecord->realmPoints, killer->realmPoints);
  } else {
    m_pTtfMyHeraldry->setText(std::to_string(ownRecord->heraldry));
    m_pTtfMyRealm->setText(std::to_string(ownRecord->realmPoints));
  }
}

// Plays the animation of a victory. Doesn't play it if the player has reached a new level that hasn't been reported
// yet, because the report of this level has an animation of its own.
void CBossFinishedLayer::cfSuccessTip(float) {
  const bool isLevelReportDue = Data::g_people.lastLevelReport.level < Data::g_player.level;
  if (!isLevelReportDue) playVictoryAnimation(*this);
}

}  // namespace Halvorn
