#pragma once

#include <cstdint>

// Requests about the wealth god and his red packets (main id 2). The player taps the god for a few seconds, which is
// called a *run*. Each tap is worth some silver. After several runs, the player can challenge the god. In the
// challenge, his taps also take the god's life. If the player wins, the god drops a red packet, and the player can
// raise the god's level.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them. Functions that return a bool return whether the request was sent; see Request::Send.
namespace Halvorn::GameNet {

// Requests the state of the wealth god.
void requestWealthGodInfo();
// Requests the red packets of all players, which the hub shows.
void requestRedPackets();

// Request context of a finished run.
struct TapWorth {
  int64_t silver;  // silver for all taps together
};
// Reports a finished run.
bool reportTaps(int taps, bool isChallenge, const TapWorth& worth);

// Request context of the level-up: the items that it costs besides silver. The reply's handler removes them from the
// bag.
struct WealthGodLevelUpPrice {
  int32_t item;
  int32_t count;
};
bool requestWealthGodLevelUp(const WealthGodLevelUpPrice& price);

// After each run, there is a cool-down until the next one. This function returns its remaining seconds, or 0 if the
// next run is possible.
int64_t wealthGodSecondsLeft();
// Pays for ending the cool-down at once.
bool requestWealthGodCoolDownReset();

}  // namespace Halvorn::GameNet
