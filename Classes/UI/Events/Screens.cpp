#include "Classes/Base/Screens.h"

#include "Classes/Requests/Activities.h"
#include "Classes/Requests/WorldBoss.h"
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
  Screens::add<CVitalityLayer>("CVitalityLayer", Page::Vitality);
  Screens::add<CNewCharGiftLayer>("CNewCharGiftLayer");

  Screens::add<CBossIntroLayer>("CBossIntroLayer", Page::BossIntro);
  Screens::add<CBossDetailLayer>("CBossDetailLayer", Page::BossDetail);
  Screens::everySecond(GameNet::TickBossTime);

  Screens::add<CActiveLayer>("CActiveLayer", Page::Activities);
  Screens::add<CActiveInviteLayer>("CActiveInviteLayer");
  Screens::add<CHaoyouListLayer>("CHaoyouListLayer", Page::Friends);
  Screens::add<CHongbaoLayer>("CHongbaoLayer");
  Screens::add<CHongbaoInfoLayer>("CHongbaoInfoLayer");
  Screens::add<CChickenLayer>("CChickenLayer");
  Screens::everySecond(GameNet::TickHongbaoTime);
}

}  // namespace Halvorn
