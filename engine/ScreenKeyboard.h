#pragma once

#include <functional>
#include <string>

namespace engine::keyboard {

// Function that shows the on-screen keyboard of a device, or hides it if `kind` is empty. The text inputs call it when
// the player begins and ends typing.
//
// `kind` describes the keyboard in words that are separated by spaces. The first word is "text", "number", "email" or
// "url". These words follow if they apply:
// - "password": the input is secret.
// - "capitals": sentences begin with a capital letter.
// - "done": the return key says that the text is complete.
using ScreenKeyboard = std::function<void(const std::string& kind)>;
void setScreenKeyboard(ScreenKeyboard function);  // defined in TextInput.cpp

}  // namespace engine::keyboard
