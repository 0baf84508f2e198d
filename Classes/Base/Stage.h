#pragma once

#include "engine/Node.h"

namespace Halvorn {

namespace Game {

engine::Node* stage();   // the root scene; none before the game begins and after it has ended
bool areScreensStale();  // a refresh waits: what they show may be gone

}  // namespace Game

// The screen of that class, if it is open: as the shown page, as a popup, or as a part of one. So a reply tells its
// screen what has happened:
//
//   if (auto* screen = onStage<CHeroJinHuaLayer>()) screen->evolved();
template <class Screen>
Screen* onStage(const engine::Node* below = Game::stage()) {
  if (!below) return nullptr;
  for (const auto& child : below->children()) {
    if (auto* screen = dynamic_cast<Screen*>(child.get())) return screen;
    if (auto* screen = onStage<Screen>(child.get())) return screen;
  }
  return nullptr;
}

}  // namespace Halvorn
