#pragma once

#include "engine/Node.h"

namespace Halvorn {

namespace Game {

// Returns the root scene. Returns null before the game begins and after it has ended.
engine::Node* rootSceneNode();

// Returns whether the open screens still need a refresh. If so, they may show objects that no longer exist.
bool areScreensStale();

}  // namespace Game

// Returns the open screen with the class Screen, or null. It can be the shown page, a popup, or a part of one of them:
//
//   if (auto* mall = findOpenScreen<CShoppingMallLayer>()) mall->playShakeEffect();
//
// The battle page also counts as open while another page is shown, because the battles go on.
//
// The handler of a reply should use findWaitingScreen instead. That function returns null if the player has stopped
// waiting for the reply.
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
