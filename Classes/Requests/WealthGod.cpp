#include "Classes/Requests/WealthGod.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "engine/Device.h"

namespace Halvorn::GameNet {

namespace {

using Data::g_events;

}  // namespace

void requestMammonInfo() { Request(2, 73).Send(); }
void requestRedPackets() { Request(2, 78).Send(); }

bool reportTaps(int taps, bool isChallenge, const TapWorth& worth) {
  const auto told = static_cast<uint16_t>(std::min<int>(taps, std::numeric_limits<uint16_t>::max()));
  return Request(2, isChallenge ? 75 : 74, 2).U16(told).Send(Wait::SpinnerAfterSecond, worth);
}
bool requestWealthGodCoolDownReset() { return Request(2, 76).Send(Wait::SpinnerAfterSecond); }
bool requestWealthGodLevelUp(const WealthGodLevelUpPrice& price) {
  return Request(2, 77).Send(Wait::SpinnerAtOnce, price);
}

int64_t wealthGodSecondsLeft() {
  return std::max<int64_t>(0, std::llround(std::ceil(g_events.wealthGodReadyAt - engine::steadyClock())));
}

}  // namespace Halvorn::GameNet
