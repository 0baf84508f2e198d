#pragma once

#include <string>

namespace Halvorn {

// Shows the device's on-screen keyboard. If the keyboard would cover the input box, moves the game up.
//
// `kind` is one of the kinds in engine/ScreenKeyboard.h. If it is empty, hides the keyboard and moves the game back.
void showOnScreenKeyboard(const std::string& kind);

}  // namespace Halvorn
