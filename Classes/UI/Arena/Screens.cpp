#include "Classes/Base/Screens.h"

#include "Classes/UI/Arena/ChallengeRewardLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerArenaScreens() {
  Screens::add<CChallengeRewardLayer>("CChallengeRewardLayer");
  Screens::add<CChallengeRewardItem>("CChallengeRewardItem");
  Screens::addDoor(Screens::Door::ReceivedRewards, [](uint64_t) { openPopup<CChallengeRewardLayer>(); });
}

}  // namespace Halvorn
