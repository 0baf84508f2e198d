#pragma once

#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/NetWork/MessageTable.h"
#include "Classes/NetWork/Request.h"

// How replies reach the screens. Whoever has given up waiting for an answer gets what it brings all the same, but by
// then he does something else: nothing opens, closes or starts for him.
namespace Halvorn {

// The screen that waits for this answer, if it is open.
template <class Screen>
Screen* findWaitingScreen() {
  return GameNet::isReplyLate() ? nullptr : findOpenScreen<Screen>();
}

inline bool mayReplyOpenScreen() {
  return !GameNet::isReplyLate() && !GameNet::findRequestContext<GameNet::ScreenRefresh>();
}

// What the player has asked to see. It stays as he has scrolled it when it is open already.
template <class Popup>
void openIfAwaited() {
  if (mayReplyOpenScreen() && !findOpenScreen<Popup>()) openPopup<Popup>();
}
inline void openIfAwaited(Page::Id page) {
  if (mayReplyOpenScreen()) Game::OpenInterface(page);
}

// The result of something that is done and paid for: the player hears of it however late it comes. An answer that comes
// twice shows once: the former popup makes room.
template <class Popup, class... Arguments>
void openOrReplace(Arguments&&... arguments) {
  if (auto* former = findOpenScreen<Popup>()) former->removeFromParent();
  openPopup<Popup>(std::forward<Arguments>(arguments)...);
}

// What the player has asked to see, where it belongs to this answer alone.
template <class Popup, class... Arguments>
void openOrReplaceIfAwaited(Arguments&&... arguments) {
  if (!GameNet::isReplyLate()) openOrReplace<Popup>(std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
