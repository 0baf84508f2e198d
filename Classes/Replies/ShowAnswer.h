#pragma once

#include <utility>

#include "Classes/Base/Popups.h"

namespace Halvorn {

// Opens the popup that an answer fills. An answer that comes twice shows once: the former popup makes room.
template <class Popup, class... Arguments>
void showAnswer(Arguments&&... arguments) {
  if (auto* former = onStage<Popup>()) former->removeFromParent();
  openPopup<Popup>(std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
