#include "Classes/Base/Popups.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tools.h"
#include "engine/Director.h"
#include "engine/TextInput.h"

namespace Halvorn {
namespace {

engine::Node* parentOf(const PopupPlace& place) {
  switch (place.parent) {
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
  engine::director().touches().cancelAll();
  engine::director().touches().ignoreRepeatedTaps();
  if (auto* typing = engine::keyboard::receiver()) typing->detach();
  auto* screen = dynamic_cast<CGameLayer*>(popup.get());
  if (screen) screen->becomePopup();
  if (place.at) popup->setPosition(*place.at);
  constexpr int kBelowBars = -1;
  parentOf(place)->addChild(popup, place.parent == PopupPlace::BarNode ? kBelowBars : place.z, place.tag);
  callScreens(popup, &CGameLayer::updateLayer);
  if (place.fadesIn > 0) CTools::fadeIn(*popup, place.fadesIn);
}

}  // namespace Halvorn
