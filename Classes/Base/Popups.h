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
    RootScene,  // above the popups on PopupNode
    BarNode     // above the page, but below the bars, whose buttons still work
  };

  // Name of the layout file.
  const char* layout = nullptr;
  // Position of the popup. By default, the layout file determines it.
  std::optional<engine::Point> at = std::nullopt;
  // On the same parent, popups with a higher z lie above others. At equal z, the newest popup is on top. BarNode
  // ignores this value.
  int z = 0;
  // Tag by which the popup's parent finds it. Most popups need none.
  int tag = -1;
  // Duration of fading in, in seconds.
  float fadeInSeconds = 0;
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
// The arguments go to the popup's Initialize. A popup without arguments needs no such function. After that, the popup
// is added to the scene and drawn by its updateLayer. If a popup opens a second popup at once, it must do this in its
// onEnter. If Initialize did this, the second popup would lie below the first one.
//
// Nothing below the popup reacts to touches. The popup stays until it closes itself or the player leaves the game.
//
// Returns null if the layout can't be read, or if the popup has nothing to show and has closed itself already.
template <class Popup, class... Arguments>
Popup* openPopup(Arguments&&... arguments);

// Opens a popup like openPopup, but with another place than Popup::kPlace.
template <class Popup, class... Arguments>
Popup* openPopupAt(const PopupPlace& place, Arguments&&... arguments);

// Adds an existing popup to the scene and draws it. Cancels all touches and ends the input of text, because they were
// meant for the screens below. openPopup calls this function.
void showPopup(const engine::Ref<engine::Node>& popup, const PopupPlace& place);

// --- Implementation ---

template <class Popup, class... Arguments>
Popup* openPopupAt(const PopupPlace& place, Arguments&&... arguments) {
  if (!Game::rootSceneNode()) return nullptr;

  // A popup without its layout would take all touches, but have no button that closes it.
  const auto popup = makeScreen<Popup>();
  const bool isRead = engine::readLayoutInto(popup, place.layout);
  if (!isRead) return nullptr;

  // Popups without arguments needn't have an Initialize. With arguments, a missing Initialize is a compiler error.
  constexpr bool hasArguments = sizeof...(arguments) > 0;
  constexpr bool hasInitialize = requires { &Popup::Initialize; };
  if constexpr (hasArguments || hasInitialize) popup->Initialize(std::forward<Arguments>(arguments)...);
  showPopup(popup, place);

  const bool isStillOpen = popup->parent() != nullptr;
  return isStillOpen ? popup.get() : nullptr;
}

template <class Popup, class... Arguments>
Popup* openPopup(Arguments&&... arguments) {
  return openPopupAt<Popup>(Popup::kPlace, std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
