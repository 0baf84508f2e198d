#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/UI/Arena/ChallengeLayer.h"
#include "Classes/UI/Arena/ChallengeRewardLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerArenaScreens() {
  Screens::addDoor(Screens::Door::ReceivedRewards, [](uint64_t) { openPopup<CChallengeRewardLayer>(); });
  Screens::add<CChallengeLayer>("CChallengeLayer", Page::Arena);
}

}  // namespace Halvorn
