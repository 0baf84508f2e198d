#pragma once

#include "engine/Node.h"

namespace Halvorn {

namespace Game {

engine::Node* stage();   // the root scene; none before the game begins and after it has ended
bool areScreensStale();  // a refresh waits: what they show may be gone

}  // namespace Game

// The screen of that class, if it is open: as the shown page, as a popup, or as a part of one.
//
//   if (auto* mall = findOpenScreen<CShoppingMallLayer>()) mall->treeShaken();
//
// A reply asks for its screen by findWaitingScreen<Screen>(), which also knows whether the player still waits for it.
template <class Screen>
Screen* findOpenScreen(const engine::Node* below = Game::stage()) {
  if (!below) return nullptr;
  for (const auto& child : below->children()) {
    if (auto* screen = dynamic_cast<Screen*>(child.get())) return screen;
    if (auto* screen = findOpenScreen<Screen>(child.get())) return screen;
  }
  return nullptr;
}

}  // namespace Halvorn
