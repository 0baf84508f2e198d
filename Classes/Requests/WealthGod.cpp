/*
 * Sends the wealth god's requests, which share main id 2 and differ by sub id, and derives the
 * remaining cool-down from the end time in g_events.
 */
#include "Classes/Requests/WealthGod.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "engine/Device.h"

namespace Halvorn::GameNet {

using Data::g_events;

namespace {

enum WealthGodRequest : uint8_t {
  Info = 73,
  Taps = 74,
  ChallengeTaps = 75,
  ResetCoolDown = 76,
  LevelUp = 77,
  RedPackets = 78,
};

}  // namespace

void requestWealthGodInfo() { Request(2, Info).Send(); }
void requestRedPackets() { Request(2, RedPackets).Send(); }

bool reportTaps(int taps, bool isChallenge, const TapWorth& worth) {
  // The message has two bytes for the number, so larger counts become 65535. Without the limit,
  // 65536 taps would wrap to 0.
  const auto reportedTaps = static_cast<uint16_t>(std::min<int>(taps, std::numeric_limits<uint16_t>::max()));
  const WealthGodRequest subId = isChallenge ? ChallengeTaps : Taps;
  return Request(2, subId, 2).U16(reportedTaps).Send(Wait::SpinnerAfterSecond, worth);
}

bool requestWealthGodLevelUp(const WealthGodLevelUpPrice& price) {
  return Request(2, LevelUp).Send(Wait::SpinnerAtOnce, price);
}

int64_t wealthGodSecondsLeft() {
  const double secondsLeft = g_events.wealthGodReadyAt - engine::steadyClock();
  // Rounds up, so that 0.2 seconds left still count as 1. An end time in the past gives 0 below.
  const auto wholeSeconds = static_cast<int64_t>(std::ceil(secondsLeft));
  return std::max<int64_t>(wholeSeconds, 0);
}

bool requestWealthGodCoolDownReset() { return Request(2, ResetCoolDown).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
