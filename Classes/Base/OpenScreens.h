#pragma once

#include "engine/Node.h"

namespace Halvorn {

namespace Game {

// Returns the root scene, or null before the game begins and after it has ended.
engine::Node* rootSceneNode();

// Returns whether a refresh of the open screens is due. Until then, the objects that they show may no longer exist.
bool areScreensStale();

}  // namespace Game

// Returns the open screen of the class Screen, or null: the shown page, a popup, or a part of one of them.
//
//   if (auto* mall = findOpenScreen<CShoppingMallLayer>()) mall->treeShaken();
//
// Handlers of replies use findWaitingScreen<Screen>() instead, which returns null if the player no longer waits.
template <class Screen>
Screen* findOpenScreen(const engine::Node* root = Game::rootSceneNode()) {
  if (!root) return nullptr;
  for (const auto& child : root->children()) {
    if (auto* screen = dynamic_cast<Screen*>(child.get())) return screen;
    if (auto* screen = findOpenScreen<Screen>(child.get())) return screen;
  }
  return nullptr;
}

}  // namespace Halvorn
