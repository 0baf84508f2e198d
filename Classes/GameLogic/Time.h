#pragma once

// The countdowns in the model, such as the cool-downs of free draws. They go on whatever screen is shown.
namespace Halvorn::Data {

// Advances all countdowns by this time.
void passTime(int seconds);

// Advances all countdowns by the time since the last call. Called in each frame, after the replies are handled. Uses
// the steady clock, which the player can't change, so it also counts the time that the device has slept.
void letTimePass();

}  // namespace Halvorn::Data
