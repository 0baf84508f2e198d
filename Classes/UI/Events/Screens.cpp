#include "Classes/Base/Screens.h"

#include "Classes/Requests/Activities.h"
#include "Classes/Requests/WorldBoss.h"
#include "Classes/UI/Events/ActiveGiftLayer.h"
#include "Classes/UI/Events/ActiveInviteLayer.h"
#include "Classes/UI/Events/ActiveItemLayer.h"
#include "Classes/UI/Events/ActiveLayer.h"
#include "Classes/UI/Events/ActiveRaceLayer.h"
#include "Classes/UI/Events/BossDetailLayer.h"
#include "Classes/UI/Events/BossFinishedLayer.h"
#include "Classes/UI/Events/BossHurtLayer.h"
#include "Classes/UI/Events/BossIntroLayer.h"
#include "Classes/UI/Events/BossRankLayer.h"
#include "Classes/UI/Events/ChickenLayer.h"
#include "Classes/UI/Events/ClaimRow.h"
#include "Classes/UI/Events/Crazy7daysLayer.h"
#include "Classes/UI/Events/DailyWelfareLayer.h"
#include "Classes/UI/Events/DayChargeGiftLayer.h"
#include "Classes/UI/Events/FirstChargeLayer.h"
#include "Classes/UI/Events/FoundationGiftLayer.h"
#include "Classes/UI/Events/GoodsTips.h"
#include "Classes/UI/Events/HaoyouListLayer.h"
#include "Classes/UI/Events/HongbaoLayer.h"
#include "Classes/UI/Events/HongbaoResultLayer.h"
#include "Classes/UI/Events/JianghuRewards.h"
#include "Classes/UI/Events/JianghuXunbaoLayer.h"
#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/Events/LumoGlintExchangeLayer.h"
#include "Classes/UI/Events/MammonLevelUpLayer.h"
#include "Classes/UI/Events/MerchantLayer.h"
#include "Classes/UI/Events/MonthCardGiftGiftLayer.h"
#include "Classes/UI/Events/MonthSignLayer.h"
#include "Classes/UI/Events/RedPackLayer.h"
#include "Classes/UI/Events/RewardMainLayer.h"
#include "Classes/UI/Events/SerialChargeGiftLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Events/VitalityLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEventsScreens() {
  Screens::add<CRewardMainLayer>("CRewardMainLayer");
  Screens::add<CVitalityLayer>("CVitalityLayer", Page::Vitality);
  Screens::add<CDailyWelfareLayer>("CDailyWelfareLayer");
  Screens::add<CCrazy7daysLayer>("CCrazy7daysLayer");
  Screens::add<CNewCharGiftLayer>("CNewCharGiftLayer");
  Screens::add<CFirstChargeLayer>("CFirstChargeLayer");
  Screens::add<CGrowGiftLayer>("CGrowGiftLayer");
  Screens::add<CLumoGlintExchangeLayer>("CLumoGlintExchangeLayer");
  Screens::add<CActiveGiftLayer>("CActiveGiftLayer");
  Screens::add<CClaimRow>("CClaimRow");
  Screens::add<CDayChargeGiftLayer>("CDayChargeGiftLayer");
  Screens::add<CFoundationGiftLayer>("CFoundationGiftLayer");
  Screens::add<CGoodsTips>("CGoodsTips");
  Screens::add<CJianghuScoreRewardLayer>("CJianghuScoreRewardLayer");
  Screens::add<CJianghuRankRewardLayer>("CJianghuRankRewardLayer");
  Screens::add<CJianghuXunbaoLayer>("CJianghuXunbaoLayer");
  Screens::add<CLotteryLayer>("CLotteryLayer");
  Screens::add<CMerchantLayer>("CMerchantLayer");
  Screens::add<CMerchantItem>("CMerchantItem");
  Screens::add<CMonthCardGiftGiftLayer>("CMonthCardGiftGiftLayer");
  Screens::add<CSerialChargeGiftLayer>("CSerialChargeGiftLayer");
  Screens::add<CRewardItemLayer>("CRewardItemLayer");
  Screens::add<CVitalityItemLayer>("CVitalityItemLayer");
  Screens::add<CDailyTaskRow>("CDailyTaskRow");
  Screens::add<MonthSignLayer>("MonthSignLayer");
  Screens::add<CMonthSignDay>("CMonthSignDay");
  Screens::add<TapMammonLayer>("CTapMammonLayer");
  Screens::add<MammonLevelUpLayer>("MammonLevelUpLayer");
  Screens::add<RedPackLayer>("RedPackLayer");

  Screens::add<CBossIntroLayer>("CBossIntroLayer", Page::BossIntro);
  Screens::add<CBossDetailLayer>("CBossDetailLayer", Page::BossDetail);
  Screens::add<CBossRankLayer>("CBossRankLayer");
  Screens::add<CBossRankRow>("CBossRankRow");
  Screens::add<CBossHurtLayer>("CBossHurtLayer");
  Screens::add<CBossFinishedLayer>("CBossFinishedLayer");
  Screens::everySecond(GameNet::TickBossTime);

  Screens::add<CActiveLayer>("CActiveLayer", Page::Activities);
  Screens::add<CActiveRaceLayer>("CActiveRaceLayer");
  Screens::add<CActiveItemLayer>("CActiveItemLayer");
  Screens::add<CActiveInviteLayer>("CActiveInviteLayer");
  Screens::add<CHaoyouListLayer>("CHaoyouListLayer", Page::Friends);
  Screens::add<CHaoyouListItem>("CHaoyouListItem");
  Screens::add<CHongbaoLayer>("CHongbaoLayer");
  Screens::add<CHongbaoItemLayer>("CHongbaoItemLayer");
  Screens::add<CHongbaoInfoLayer>("CHongbaoInfoLayer");
  Screens::add<CHongbaoRankItemLayer>("CHongbaoRankItemLayer");
  Screens::add<CHongbaoResultLayer>("CHongbaoResultLayer");
  Screens::add<CChickenLayer>("CChickenLayer");
  Screens::everySecond(GameNet::TickHongbaoTime);
}

}  // namespace Halvorn
