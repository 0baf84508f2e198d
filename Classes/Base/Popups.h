#pragma once

#include <optional>
#include <string>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/OpenScreens.h"

namespace Halvorn {

// Layout of a popup, and its place in the scene.
struct PopupPlace {
  // Node to which the popup is added.
  enum Parent {
    PopupNode,  // above pages and bars
    RootScene,  // for popups that lie above all others
    BarNode     // above the page, but below the tab bar, whose tabs still work
  };

  // File name.
  const char* layout = nullptr;
  // Position. By default, that of the layout.
  std::optional<engine::Point> at = std::nullopt;
  // Popups with a higher z lie above others. At equal z, the newest popup is on top.
  int z = 0;
  int tag = -1;
  // Seconds in which the popup fades in.
  float fadesIn = 0;
  Parent parent = PopupNode;
};

// Opens a popup:
//
//   class CLimitTipsLayer : public CGameLayer {
//    public:
//     static constexpr PopupPlace kPlace{.layout = "layout/LimitTipsLayer.layout", .at = engine::Point{0, 250}};
//     void Initialize(Kind kind);
//     ...
//   };
//
//   openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
//
// The arguments go to the popup's Initialize, which popups without arguments don't need. Then the popup is added to the
// scene and drawn by its updateLayer. If it has to open another popup at once, it does so in its onEnter, so that the
// other one lies on top.
//
// Nothing below the popup reacts to touches. The popup stays until it closes itself or the player leaves the game.
//
// Returns null if the layout can't be read, or if the popup has closed itself already because it has nothing to show.
template <class Popup, class... Arguments>
Popup* openPopup(Arguments&&... arguments);

// The same with a layout and place that the caller chooses.
template <class Popup, class... Arguments>
Popup* openPopupAt(const PopupPlace& place, Arguments&&... arguments);

// Adds a popup that has been created already to the scene, and draws it. openPopup does this for all others. Touches
// and typing that were meant for the screens below end.
void showPopup(const engine::Ref<engine::Node>& popup, const PopupPlace& place);

// --- Implementation ---

template <class Popup, class... Arguments>
Popup* openPopupAt(const PopupPlace& place, Arguments&&... arguments) {
  if (!Game::rootSceneNode()) return nullptr;

  // A popup without its layout would take all touches, but have no button that closes it.
  const auto popup = makeScreen<Popup>();
  const bool isRead = engine::readLayoutInto(popup, place.layout);
  if (!isRead) return nullptr;

  constexpr bool hasInitialize = sizeof...(arguments) > 0 || requires { &Popup::Initialize; };
  if constexpr (hasInitialize) popup->Initialize(std::forward<Arguments>(arguments)...);
  showPopup(popup, place);

  const bool isStillOpen = popup->parent() != nullptr;
  return isStillOpen ? popup.get() : nullptr;
}

template <class Popup, class... Arguments>
Popup* openPopup(Arguments&&... arguments) {
  return openPopupAt<Popup>(Popup::kPlace, std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
