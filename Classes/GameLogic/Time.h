#pragma once

namespace Halvorn::Data {

// All that the model counts by itself goes on by so many seconds, whatever page is shown.
void passTime(int seconds);

// By those since the last call, as the clock has them that nobody sets: after the device has slept, many pass at once.
// In every frame, once the replies are handled.
void letTimePass();

}  // namespace Halvorn::Data
