/*
 * Fills the waiting screen from shared event and player state. The base class calls updateLayer
 * once a second, so the countdown needs no timer of its own here. A tap on the sign-up button is
 * handled by the base class, and the buttons change only when updateLayer next reads the player's
 * flag.
 */
#include "Classes/UI/Events/BossIntroLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/BossInfo.h"

namespace Halvorn {
namespace {

// Returns a time such as "00:29:59", or "1:00:00:00" from one day on.
std::string formatCountdown(int seconds) {
  constexpr int kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
  // For 90061 seconds this gives 1 day, then 3661 / 3600 = 1 hour, 61 / 60 = 1 minute and 1
  // second, so the text is "1:01:01:01".
  const int days = seconds / kDay;
  const int hours = seconds % kDay / kHour;
  const int minutes = seconds % kHour / kMinute;
  const std::string withoutDays = formatText("%02d:%02d:%02d", hours, minutes, seconds % kMinute);
  return days > 0 ? formatText("%d:%s", days, withoutDays) : withoutDays;
}

}  // namespace

CBossIntroLayer::CBossIntroLayer() : CBossPage(Page::WorldBossIntro) {
  onClick("On_Open_Click", [this](engine::Node*) { toggleAutomaticAttacks(); });
}

void CBossIntroLayer::updateLayer() {
  // Without the lower limit, a negative countdown would put minus signs into the text.
  const int secondsUntilBoss = std::max(0, Data::g_events.iBossHuodongCountdown);
  m_pTtfCountdown->setText(formatCountdown(secondsUntilBoss));

  if (const WorldBossDataInfo* boss = findCurrentBoss()) {
    m_pBossName->setText(boss->name);
    m_pBossHp->setText(std::to_string(boss->maxLife));
    m_plbBossLevel->setText(std::to_string(boss->level));
  }

  const auto* killer = findBossKiller();
  constexpr float kNameWidth = 200;
  m_pLastKiller->setText(killer ? GameNet::textOf(killer->name) : "-------");
  shrinkToWidth(m_pLastKiller, kNameWidth);

  showAutomaticAttacks();
}

void CBossIntroLayer::showAutomaticAttacks() {
  const bool isSignedUp = Data::g_player.isWorldBossAutomatic != 0;
  m_pAtuoBattleNode->setVisible(areAutomaticBossAttacksOffered());
  m_pBtnOpen->setVisible(!isSignedUp);
  m_pOpened->setVisible(isSignedUp);
}

}  // namespace Halvorn
