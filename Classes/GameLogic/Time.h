#pragma once

// The countdowns in the model, such as the time until the next free draw. They run independently of the screens.
namespace Halvorn::Data {

// Advances all countdowns by this number of seconds.
void advanceCountdowns(int seconds);

// Advances all countdowns by the time since the last call, including the time for which the device has slept. Called in
// each frame, after the replies are handled. Uses the steady clock, because the player can't change it.
void updateCountdowns();

}  // namespace Halvorn::Data
