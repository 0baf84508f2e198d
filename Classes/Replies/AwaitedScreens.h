#pragma once

#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/NetWork/MessageTable.h"
#include "Classes/NetWork/Request.h"

// Functions with which the handlers of replies find and open screens.
//
// A reply can be late: the player has stopped waiting for it, and does something else. Its handler then updates the
// model as usual, but it doesn't open or close screens. There is one exception: popups that show the result of
// something that the player has done or paid for.
namespace Halvorn {

// Returns the open screen of the class Screen, which waits for the reply that is being handled. Returns null if no such
// screen is open, or if the reply is late.
template <class Screen>
Screen* findWaitingScreen() {
  return GameNet::isReplyLate() ? nullptr : findOpenScreen<Screen>();
}

// Returns whether the reply may open the screen that shows its data. The reply must not do this if it is late. It must
// not do this either if an open screen has requested the data to refresh itself: the player may have closed this screen
// in the meantime, and it must not open again.
inline bool mayReplyOpenScreen() {
  const bool isScreenRefresh = GameNet::findRequestContext<GameNet::ScreenRefresh>() != nullptr;
  return !GameNet::isReplyLate() && !isScreenRefresh;
}

// These functions open the popup or page that the player has requested, if mayReplyOpenScreen() is true. If the popup
// is open already, it stays as it is and keeps its scroll position.
template <class Popup>
void openIfAwaited() {
  if (mayReplyOpenScreen() && !findOpenScreen<Popup>()) openPopup<Popup>();
}
inline void openIfAwaited(Page::Id page) {
  if (mayReplyOpenScreen()) Game::OpenInterface(page);
}

// Opens a popup that shows the result of something that the player has done or paid for, even if the reply is late. If
// such a popup is open already, for example because the reply has arrived twice, the new one replaces it.
template <class Popup, class... Arguments>
void openOrReplace(Arguments&&... arguments) {
  if (auto* former = findOpenScreen<Popup>()) former->removeFromParent();
  openPopup<Popup>(std::forward<Arguments>(arguments)...);
}

// Opens a popup whose content belongs to this one reply, such as the data of another player, unless the reply is late.
// If such a popup is open already, the new one replaces it.
//
// Unlike openIfAwaited, this function doesn't call mayReplyOpenScreen(), because these popups never request new data
// for themselves.
template <class Popup, class... Arguments>
void openOrReplaceIfAwaited(Arguments&&... arguments) {
  if (!GameNet::isReplyLate()) openOrReplace<Popup>(std::forward<Arguments>(arguments)...);
}

}  // namespace Halvorn
