#include "Classes/GameLogic/Time.h"

#include <algorithm>
#include <cstdint>

#include "Classes/Core/Sums.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "engine/Device.h"

namespace Halvorn::Data {
namespace {

// These functions lower a countdown, but not below 0.
void countDown(int32_t& secondsLeft, int seconds) { secondsLeft = clampedSum(secondsLeft, -seconds); }
void countDown(uint32_t& secondsLeft, int seconds) {
  secondsLeft -= std::min(secondsLeft, static_cast<uint32_t>(seconds));
}

// Lowers the time until the next exploration for skills.
void TickSkillTanSuoTime(int seconds) { countDown(g_skills.iTSCDTime, seconds); }

void tickFreeDraws(int seconds) {
  countDown(g_shop.SilverPointCoolTime, seconds);
  countDown(g_shop.GoldPointCoolTime, seconds);
  countDown(g_shop.TenDrawsCoolTime, seconds);
}

// Lowers the time until the world boss appears, and then the time until the player's next attack. The second countdown
// starts at the end of the first one. So if the first one needs only a part of `seconds`, the second one gets the rest.
void TickBossTime(int seconds) {
  for (int32_t* countdown : {&g_events.iBossHuodongCountdown, &g_events.iBossBattleCountdown}) {
    const int32_t used = std::clamp(seconds, 0, std::max(*countdown, 0));
    *countdown -= used;
    seconds -= used;
  }
}

// Lowers the countdowns of the red packets in the activity centre.
void TickHongbaoTime(int seconds) {
  for (EventRedPacket& packet : g_events.vHbActivity) {
    countDown(packet.begins, seconds);
    countDown(packet.ends, seconds);
    countDown(packet.opens, seconds);
    countDown(packet.closes, seconds);
  }
}

// Advances the guild's trade: escorts and herb trips count the time since their departure.
void TickBusinessTime(int seconds) {
  for (GameNet::_SCConvoyTeamInfo& escort : g_united.getConvoyTeams()) {
    escort.elapsed += static_cast<uint32_t>(seconds);
    escort.helpCountdown = static_cast<uint8_t>(std::max(escort.helpCountdown - seconds, 0));
  }
  for (auto& [heroId, trip] : g_guild.HerbTrips) {
    trip.elapsed += static_cast<uint32_t>(seconds);
  }
}

}  // namespace

void advanceCountdowns(int seconds) {
  g_player.updataTaskTime(seconds);          // the sweep, and the events of the first days
  g_united.CountDownUnitedChapter(seconds);  // bosses of the guild's dungeon
  TickSkillTanSuoTime(seconds);              // explorations
  tickFreeDraws(seconds);
  TickBossTime(seconds);      // the world boss
  TickHongbaoTime(seconds);   // red packets
  TickBusinessTime(seconds);  // escorts and herb trips
}

void updateCountdowns() {
  static auto lastCall = static_cast<int64_t>(engine::steadyClock());
  const auto now = static_cast<int64_t>(engine::steadyClock());
  const auto seconds = static_cast<int>(now - lastCall);
  lastCall = now;
  if (seconds > 0) advanceCountdowns(seconds);
}

}  // namespace Halvorn::Data
