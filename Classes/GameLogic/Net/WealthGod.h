#pragma once

// The god of wealth, to whom the player prays, and the red packets that come from him: part of main id 2.
namespace Halvorn::GameNet {

void requestMammonInfo();
void requestRedPackets();

}  // namespace Halvorn::GameNet
