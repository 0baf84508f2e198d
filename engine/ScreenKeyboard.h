#pragma once

#include <functional>
#include <string>

namespace engine::keyboard {

// Shows or hides the keyboard on the screen, on devices that have one. It is called when the player begins to type, and
// with an empty text when the typing ends.
//
// `kind` describes the keyboard in words that are separated by spaces. The first word is "text", "number", "email" or
// "url". These words follow if they apply:
// - "password": the input is secret.
// - "capitals": sentences begin with a capital letter.
// - "done": the return key says that the text is complete.
using Screen = std::function<void(const std::string& kind)>;
void setScreen(Screen screen);

}  // namespace engine::keyboard
