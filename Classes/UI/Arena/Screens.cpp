#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/UI/Arena/ChallengeItemLayer.h"
#include "Classes/UI/Arena/ChallengeLayer.h"
#include "Classes/UI/Arena/ChallengeRewardLayer.h"
#include "Classes/UI/Arena/ChallengeShopLayer.h"
#include "Classes/UI/Arena/CrossFightPlayerInfoLayer.h"
#include "Classes/UI/Arena/CrossRealmHumanShopLayer.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Arena/CrossRealmRankLayer.h"
#include "Classes/UI/Arena/CrossReportLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerArenaScreens() {
  Screens::add<CChallengeRewardLayer>("CChallengeRewardLayer");
  Screens::add<CChallengeRewardItem>("CChallengeRewardItem");
  Screens::addDoor(Screens::Door::ReceivedRewards, [](uint64_t) { openPopup<CChallengeRewardLayer>(); });
  Screens::add<CChallengeLayer>("CChallengeLayer", Page::Arena);
  Screens::add<CChallengeItemLayer>("CChallengeItemLayer");
  Screens::add<CChallengeShopLayer>("CChallengeShopLayer");
  Screens::add<CCrossRealmLayer>("CCrossRealmLayer");
  Screens::add<CCrossFightPlayerInfoLayer>("CCrossFightPlayerInfoLayer");
  Screens::add<CCrossReportLayer>("CCrossReportLayer");
  Screens::add<CCrossRealmRankLayer>("CCrossRealmRankLayer");
  Screens::add<CCrossRealmHumanShopLayer>("CCrossRealmHumanShopLayer");
}

}  // namespace Halvorn
