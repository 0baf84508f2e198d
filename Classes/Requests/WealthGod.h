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

// Worth of all taps of a run together. This is also the request context of reportTaps, because the reply doesn't
// repeat the value.
struct TapWorth {
  int64_t silver;
};
// Reports how often the player has tapped the wealth god in a run. In a challenge, the taps also take the god's life.
bool reportTaps(int taps, bool isChallenge, const TapWorth& worth);

// The items that the next level of the wealth god costs, besides silver. This is also the request context of
// requestWealthGodLevelUp, because the reply's handler removes these items from the bag.
struct WealthGodLevelUpPrice {
  int32_t item;  // item id
  int32_t count;
};
bool requestWealthGodLevelUp(const WealthGodLevelUpPrice& price);

// Returns the remaining seconds of the cool-down after a run. Returns 0 if the player can begin the next run.
int64_t wealthGodSecondsLeft();
// Pays for ending the cool-down after a run at once.
bool requestWealthGodCoolDownReset();

}  // namespace Halvorn::GameNet
