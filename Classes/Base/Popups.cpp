/*
 * Attaches a finished popup to the scene and draws it, after ending the input meant for the
 * screens below.
 */
#include "Classes/Base/Popups.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tools.h"
#include "engine/Director.h"
#include "engine/TextInput.h"

namespace Halvorn {
namespace {

// The root scene must exist, because two of the cases dereference it. openPopupAt checks this
// beforehand.
engine::Node* parentNode(PopupPlace::Parent kind) {
  switch (kind) {
    case PopupPlace::RootScene:
      return Game::g_RootScene;
    case PopupPlace::BarNode:
      return Game::g_RootScene->barNode();
    default:
      return Game::g_RootScene->popupNode();
  }
}

}  // namespace

void showPopup(const engine::Ref<engine::Node>& popup, const PopupPlace& place) {
  // Ends the touches and the input of text that were meant for the screens below.
  engine::director().touches().cancelAll();
  engine::director().touches().ignoreRepeatedTaps();
  auto* textInput = engine::keyboard::receiver();
  if (textInput) textInput->detach();

  auto* screen = dynamic_cast<CGameLayer*>(popup.get());
  if (screen) screen->becomePopup();
  if (place.at) popup->setPosition(*place.at);

  constexpr int kBelowBars = -1;
  const int z = place.parent == PopupPlace::BarNode ? kBelowBars : place.z;
  parentNode(place.parent)->addChild(popup, z, place.tag);
  // The popup already has its parent here, so an updateLayer with nothing to show can remove it.
  // openPopupAt then returns null, and the caller's reference keeps the popup alive.
  callScreens(popup, &CGameLayer::updateLayer);
  if (place.fadeInSeconds > 0) CTools::fadeIn(*popup, place.fadeInSeconds);
}

}  // namespace Halvorn
