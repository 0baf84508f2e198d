#pragma once

#include <functional>
#include <string>

namespace engine::keyboard {

// Function that shows the on-screen keyboard of a device when the player begins to type, and hides it when the typing
// ends. Then `kind` is empty.
//
// Otherwise `kind` describes the keyboard in words that are separated by spaces. The first word is "text", "number",
// "email" or "url". These words follow if they apply:
// - "password": the input is secret.
// - "capitals": sentences begin with a capital letter.
// - "done": the return key says that the text is complete.
using ScreenKeyboard = std::function<void(const std::string& kind)>;
void setScreenKeyboard(ScreenKeyboard screen);

}  // namespace engine::keyboard
