#pragma once

#include <cstdint>

// The god of wealth, to whom the player prays, and the red packets that come from him: part of main id 2.
namespace Halvorn::GameNet {

void requestMammonInfo();
void requestRedPackets();

// What a run has come to. For the god's challenge it counts against his life.
struct TapWorth {
  int64_t silver;  // for all of them
};
bool reportTaps(int taps, bool isChallenge, const TapWorth& worth);
bool requestWealthGodCoolDownReset();
struct WealthGodLevelUpPrice {
  int32_t item, count;
};
bool requestWealthGodLevelUp(const WealthGodLevelUpPrice& price);  // besides silver

// Seconds until he can be prayed to again. They pass while his screen is closed, too.
int64_t wealthGodSecondsLeft();

}  // namespace Halvorn::GameNet
