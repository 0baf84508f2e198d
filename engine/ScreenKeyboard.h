#pragma once

#include <functional>
#include <string>

namespace engine::keyboard {

// Where a keyboard has to come on the screen, somebody shows it. He is told when the player begins to type, and what:
// first "text", "number", "email" or "url", then "password", "capitals" and "done" as they apply, with blanks between;
// and "" when the typing ends.
using Screen = std::function<void(const std::string& kind)>;
void setScreen(Screen screen);

}  // namespace engine::keyboard
