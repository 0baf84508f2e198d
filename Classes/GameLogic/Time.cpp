#include "Classes/GameLogic/Time.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "engine/Device.h"

namespace Halvorn::Data {
namespace {

void countDown(int32_t& left, int seconds) { left = std::max(left, seconds) - seconds; }

// The heroes rest from exploring.
void TickSkillTanSuoTime(int seconds) { countDown(g_skills.iTSCDTime, seconds); }

void tickRecruits(int seconds) {
  for (int32_t* left : {&g_shop.SilverPointCoolTime, &g_shop.GoldPointCoolTime, &g_shop.TenDrawsCoolTime}) {
    countDown(*left, seconds);
  }
}

void TickBossTime(int seconds) {
  // One after the other: the player's rest does not pass before the boss comes.
  for (int32_t* countdown : {&g_events.iBossHuodongCountdown, &g_events.iBossBattleCountdown}) {
    const int32_t passed = std::clamp(seconds, 0, std::max(*countdown, 0));
    *countdown -= passed;
    seconds -= passed;
  }
}

void TickHongbaoTime(int seconds) {
  for (EventRedPacket& packet : g_events.vHbActivity) {
    for (uint32_t* countdown : {&packet.begins, &packet.ends, &packet.opens, &packet.closes}) {
      *countdown -= std::min(*countdown, static_cast<uint32_t>(seconds));
    }
  }
}

void TickBusinessTime(int seconds) {
  for (auto& team : g_united.getConvoyTeams()) {
    team.elapsed = team.elapsed + static_cast<uint32_t>(seconds);
    team.helpCountdown = static_cast<uint8_t>(std::max(team.helpCountdown - seconds, 0));
  }
  for (auto& [hero, trip] : g_guild.HerbTrips) {
    trip.elapsed += static_cast<uint32_t>(seconds);
  }
}

}  // namespace

void passTime(int seconds) {
  g_player.updataTaskTime(seconds);
  g_united.CountDownUnitedChapter(seconds);
  TickSkillTanSuoTime(seconds);
  tickRecruits(seconds);
  TickBossTime(seconds);
  TickHongbaoTime(seconds);
  TickBusinessTime(seconds);
}

void letTimePass() {
  static auto counted = static_cast<int64_t>(engine::steadyClock());
  const auto now = static_cast<int64_t>(engine::steadyClock());
  if (const auto passed = static_cast<int>(now - std::exchange(counted, now)); passed > 0) passTime(passed);
}

}  // namespace Halvorn::Data
