#include "Classes/Base/Screens.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/UI/Arena/ChallengeItemLayer.h"
#include "Classes/UI/Arena/ChallengeLayer.h"
#include "Classes/UI/Arena/ChallengeRewardLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerArenaScreens() {
  Screens::add<CChallengeRewardLayer>("CChallengeRewardLayer");
  Screens::add<CChallengeRewardItem>("CChallengeRewardItem");
  Screens::addDoor(Screens::Door::ReceivedRewards, [](uint64_t) { openPopup<CChallengeRewardLayer>(); });
  Screens::add<CChallengeLayer>("CChallengeLayer", Page::Arena);
  Screens::add<CChallengeItemLayer>("CChallengeItemLayer");
  Screens::addConfirmAction(BuyArenaAttempts, [](int) {
    if (g_pChallengeLayer) g_pChallengeLayer->BuyPKTimes();
  });
}

}  // namespace Halvorn
