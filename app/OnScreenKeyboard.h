#pragma once

#include <string>

namespace Halvorn {

// Shows the device's on-screen keyboard, and moves the game up if the keyboard would cover the input box. An empty kind
// hides the keyboard. engine/ScreenKeyboard.h lists the kinds.
void showOnScreenKeyboard(const std::string& kind);

}  // namespace Halvorn
