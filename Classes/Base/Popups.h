#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/OpenScreens.h"

namespace Halvorn {

// Where a popup opens. Without a position it lies as its layout has it.
struct PopupPlace {
  const char* layout = nullptr;
  std::optional<engine::Point> at = std::nullopt;
  int z = 0;  // the last one to open lies on top, but for what is above all popups
  int tag = -1;
  float fadesIn = 0;  // seconds
  enum Parent {
    PopupNode,  // above pages and bars
    RootScene,  // beside it, for those that lie above other popups
    BarNode     // above the page, and below the tab bar, which still answers
  } parent = PopupNode;
};

// Puts a popup on stage, and draws it by its updateLayer. Touches that are under way end, and typing, which were meant
// for what lies below.
void showPopup(const engine::Ref<engine::Node>& popup, const PopupPlace& place);

// As a class, or as engine::Node with the class that the layout names. None when the layout cannot be read: it would
// take all touches, and have no button that closes it.
template <class Popup>
engine::Ref<Popup> readPopup(const PopupPlace& place) {
  if constexpr (std::is_same_v<Popup, engine::Node>) {
    return engine::readLayout(place.layout);
  } else {
    const auto popup = makeScreen<Popup>();
    return engine::readLayoutInto(popup, place.layout) ? popup : nullptr;
  }
}

template <class Popup, class... Arguments>
Popup* openPopupAt(const PopupPlace& place, Arguments&&... arguments) {
  const auto popup = Game::stage() ? readPopup<Popup>(place) : nullptr;
  if (!popup) return nullptr;
  if constexpr (sizeof...(arguments) > 0 || requires { &Popup::Initialize; }) {
    popup->Initialize(std::forward<Arguments>(arguments)...);
  }
  showPopup(popup, place);
  return popup->parent() ? popup.get() : nullptr;
}

// Opens a popup, in one statement:
//
//   class CLimitTipsLayer : public CGameLayer {
//    public:
//     static constexpr PopupPlace kPlace{.layout = "layout/LimitTipsLayer.layout", .at = engine::Point{0, 250}};
//     void Initialize(uint8_t kind);
//     ...
//   };
//
//   openPopup<CLimitTipsLayer>(kind);
//
// What it is given goes to its Initialize; one that is given nothing has none. Then it comes on stage and is drawn by
// updateLayer. It gets every touch that its own buttons, lists and inputs leave, and nothing below it answers. It goes
// when it closes itself, or when the player leaves the game. The last one to open lies on top: one that asks something
// at once opens that in its onEnter.
// None, and nothing on stage, when its layout cannot be read, or when it has closed itself since it has nothing to
// show.
template <class Popup, class... Arguments>
Popup* openPopup(Arguments&&... arguments) {
  return openPopupAt<Popup>(Popup::kPlace, std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
