#pragma once

#include <optional>
#include <utility>

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Where a popup opens. Without a position it lies as its layout has it.
struct PopupPlace {
  int interfaceId = 0;           // whose layout it has,
  const char* layout = nullptr;  // or the file, for those without an id
  std::optional<engine::Point> at = std::nullopt;
  int z = 0;
  int tag = -1;
  enum Parent {
    PopupNode,  // above pages and bars
    RootScene   // beside it, for those that lie above other popups
  } parent = PopupNode;
};

// What openPopup does whatever the class.
engine::Ref<engine::Node> readPopup(const PopupPlace& place);
void showPopup(const engine::Ref<engine::Node>& popup, const PopupPlace& place);

template <class Popup, class... Arguments>
Popup* openPopupAt(const PopupPlace& place, Arguments&&... arguments) {
  const auto popup = engine::cast<Popup>(readPopup(place));
  if (!popup) return nullptr;
  if constexpr (sizeof...(arguments) == 0) {
    popup->Initialize(nullptr);
  } else {
    popup->Initialize(std::forward<Arguments>(arguments)...);
  }
  showPopup(popup, place);
  return popup.get();
}

// Opens a popup, in one statement:
//
//   class CLimitTipsLayer : public CGameLayer {
//    public:
//     static constexpr PopupPlace kPlace{.interfaceId = 95, .at = engine::Point{0, 250}};
//     void Initialize(uint8_t kind);
//     ...
//   };
//
//   openPopup<CLimitTipsLayer>(kind);
//
// What it is given goes to its Initialize, before it comes on stage. None, and nothing on stage, when its layout cannot
// be read.
template <class Popup, class... Arguments>
Popup* openPopup(Arguments&&... arguments) {
  return openPopupAt<Popup>(Popup::kPlace, std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
