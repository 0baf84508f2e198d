#include "Classes/Base/Popups.h"

#include "Classes/Base/RootScene.h"

namespace Halvorn {

engine::Ref<engine::Node> readPopup(const PopupPlace& place) {
  if (!Game::g_RootScene) return nullptr;
  return engine::readLayout(place.layout ? place.layout : GameLayoutFile(static_cast<uint32_t>(place.interfaceId)));
}

void showPopup(const engine::Ref<engine::Node>& popup, const PopupPlace& place) {
  if (place.at) popup->setPosition(*place.at);
  engine::Node* parent = place.parent == PopupPlace::RootScene ? Game::g_RootScene : Game::g_RootScene->popupNode();
  parent->addChild(popup, place.z, place.tag);
}

}  // namespace Halvorn
