/*
 * Registers the arena page and the popup for received rewards, so that other code can open them
 * through the shared registry.
 */
#include "Classes/Base/Screens.h"

#include "Classes/UI/Arena/ChallengeLayer.h"
#include "Classes/UI/Arena/ChallengeRewardLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerArenaScreens() {
  Screens::addSharedPopup(Screens::SharedPopup::ReceivedRewards, [](uint64_t) { openPopup<CChallengeRewardLayer>(); });
  Screens::add<CChallengeLayer>(Page::Arena, {.title = 1080, .tab = 0});
}

}  // namespace Halvorn
