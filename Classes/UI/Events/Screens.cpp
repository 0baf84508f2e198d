#include "Classes/Base/Screens.h"

#include "Classes/UI/Events/ActiveGiftLayer.h"
#include "Classes/UI/Events/ActiveInviteLayer.h"
#include "Classes/UI/Events/ActiveLayer.h"
#include "Classes/UI/Events/BossDetailLayer.h"
#include "Classes/UI/Events/BossIntroLayer.h"
#include "Classes/UI/Events/ChickenLayer.h"
#include "Classes/UI/Events/Crazy7daysLayer.h"
#include "Classes/UI/Events/DailyWelfareLayer.h"
#include "Classes/UI/Events/DayChargeGiftLayer.h"
#include "Classes/UI/Events/FirstChargeLayer.h"
#include "Classes/UI/Events/FoundationGiftLayer.h"
#include "Classes/UI/Events/HaoyouListLayer.h"
#include "Classes/UI/Events/HongbaoLayer.h"
#include "Classes/UI/Events/JianghuXunbaoLayer.h"
#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/Events/LumoGlintExchangeLayer.h"
#include "Classes/UI/Events/MerchantLayer.h"
#include "Classes/UI/Events/MonthCardGiftGiftLayer.h"
#include "Classes/UI/Events/RewardMainLayer.h"
#include "Classes/UI/Events/SerialChargeGiftLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Events/VitalityLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEventsScreens() {
  Screens::add<CVitalityLayer>(Page::Vitality, {.title = 1911, .tab = 0, .back = Page::Hub});
  Screens::add<CNewCharGiftLayer>();

  Screens::add<CBossIntroLayer>(Page::WorldBossIntro, {.title = 1575, .tab = 0});
  Screens::add<CBossDetailLayer>(Page::WorldBoss, {.title = 1575, .tab = 0});

  Screens::add<CActiveLayer>(Page::Activities, {.title = 1966, .tab = 0});
  Screens::add<CActiveInviteLayer>();
  Screens::add<CHaoyouListLayer>(Page::InvitedPlayers, {.title = 1966, .tab = 0, .back = Page::Activities});
  Screens::add<CHongbaoLayer>();
  Screens::add<CHongbaoInfoLayer>();
  Screens::add<CChickenLayer>();
}

}  // namespace Halvorn
