#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Data/ActivityTables.h"
#include "Classes/Data/BattleTables.h"
#include "Classes/Data/EventTables.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/Data/GrowthTables.h"
#include "Classes/Data/GuildTables.h"
#include "Classes/Data/HeroTables.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Data/PlayerTables.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/Data/StoryTables.h"
#include "Classes/Data/WelfareTables.h"

namespace Halvorn {

namespace Data {
extern bool g_bReadBinFile;
}
namespace Platform {
extern int32_t g_PlatformType;  // 2: a phone
}

// Every configuration table of the game. They load once, before the login screens open, and are only read afterwards:
//
//   const SItemBaseData* item = tables().itemBaseDataList.GetItemBaseByID(500);
//
// The lookups complain of a row that should be there. Who only asks whether there is one takes `find`.
class CGameDataManager {
 public:
  static CGameDataManager* Instance;  // null before StaticInit
  static void StaticInit();
  static void StaticDestroy();

  void InitAllData();  // once; later calls do nothing

  // Loads the activity tables of a game server; text files or, with the flag clear, binary ones. A server that the
  // mapping does not know leaves them as they are.
  void RefreshActivityData(int32_t serverId, bool text);

  // The files in the order in which they load, and the table that each fills. Files ending in ".dat" are binary.
  struct File {
    const char* name;
    CProperty& table;
  };
  std::vector<File> files();

  CHeroBaseDataList heroBaseDataList;
  CMissionBaseDataList missionBaseDataList;
  CHuoDongBaseDataList ldlhBaseDataList;  // the rush river
  CHuoDongBaseDataList bhgBaseDataList;   // the valley of a hundred flowers
  CQMHJSWBaseData qMHJSWBaseData;
  CChapterBaseDataList chapterBaseDataList;
  CRoleNameBaseData roleNameBaseData;
  CMonsterBaseDataList monsterBaseDataList;
  CItemBaseDataList itemBaseDataList;
  CEquipExtPropBaseDataList equipExtPropBaseDataList;
  CEquipJinjieBaseData equipJinjieBaseData;
  CBaoshiHechengBaseData baoshiHechengBaseData;
  CEquipBaseDataList equipBaseDataList;
  CEquipBestQhBaseData equipBestQhBaseData;
  CPlayerBaseDataList playerBaseDataList;
  CSkillBaseData skillBaseData;
  CEffectBaseData effectBaseData;
  CStateBaseData stateBaseData;
  CCreateRoleData createRoleData;
  CHeroJinjieData heroJinjieData;
  CHeroMatureInterval heroMatureInterval;
  CMatureCostInfo matureCostInfo;
  CHeroMatureVipInfo heroMatureVipInfo;
  CHeroEvolutionData heroEvolutionData;
  CSkillTanSuoData skillTanSuoData;
  CHeroExpIntervalData heroExpIntervalData;
  CSkillTanSuoSpendData skillTanSuoSpendData;
  CSkillDuiHuanData skillDuiHuanData;
  CHeroAptitudeDetail heroAptitudeDetail;
  CHeroAptitude heroAptitude;
  CHeroEquipInfoData heroEquipInfoData;
  CTreasureHouseData treasureHouseData;
  CMoneyTreeData moneyTreeData;
  CMoneyTreeVipData moneyTreeVipData;
  CChonzhiGiftData chonzhiGiftData;
  CPointMoneyData pointMoneyData;
  CFreshmanGuideData freshmanGuideData;
  COpenFunctionData openFunctionData;
  CShopRechargeData shopRechargeData;
  CFalserankData falserankData;
  CLoginRewardBaseData loginRewardBaseData;
  CVipInfoData vipInfoData;
  CZhanliTiliPurchase zhanliTiliPurchase;
  CPlayerPowerVIPPurchasePrice playerPowerVIPPurchasePrice;
  CResetTimes resetTimes;
  GetRidOfSensenitiveWord getRidOfSensenitiveWord;
  CGameHelpData gameHelpData;
  CHelpData helpData;
  CMainLineRewardBaseData mainLineRewardBaseData;
  CActiveChongjiData activeChongjiData;
  CActiveZhanliData activeZhanliData;
  CVitalityData vitalityData;
  CVitalityRewardData vitalityRewardData;
  CPlayBattle playBattle;
  CWorldBossData worldBossData;
  CInviteAwardData inviteAwardData;
  CHeraldryExchangeData heraldryExchangeData;
  CBattlePosData battlePosData;
  CHeroSkillBaseData heroSkillBaseData;
  CSmeltingBaseData smeltingBaseData;
  CArtifactBasedata artifactBasedata;
  CRankAwardData rankAwardData;
  CBossBuyData bossBuyData;
  CBossBuyVipData bossBuyVipData;
  CFastBattleBuyData fastBattleBuyData;
  CFastBattleBuyVipData fastBattleBuyVipData;
  CSpecialbuildBaseData specialbuildBaseData;
  CRefreshCostByCount refreshCostByCount;
  CWorldBossList worldBossList;
  CAttackDescData attackDescData;
  CSkillDescData skillDescData;
  CAchievementBaseData achievementBaseData;
  CUnitedCheckinBasedata unitedCheckinBasedata;
  CUnitedCheckinReward unitedCheckinReward;
  CUnitedBasedata unitedBasedata;
  CUnitedChapterBasedata unitedChapterBasedata;
  CVipGiftBasedata vipGiftBasedata;
  CNewServerAward newServerAward;
  CNewCharGiftData newCharGiftData;
  CRefreshSkillCost refreshSkillCost;
  CNobleBattleData nobleBattleData;
  CRideBaseData rideBaseData;
  CHeroSpecialEnhanceCost heroSpecialEnhanceCost;
  CSkillExchangeBaseData skillExchangeBaseData;
  CSkillMergeData skillMergeData;
  CVipShopTimesData vipShopTimesData;
  CCrazy7daysReward crazy7daysReward;
  CAcupointBaseData acupointBaseData;
  CGemUpData gemUpData;
  CLotteryRule lotteryRule;
  CLotteryScoreAward lotteryScoreAward;
  CLotteryRankAward lotteryRankAward;
  CBusinessMapData businessMapData;
  CSociatyConvoyData sociatyConvoyData;
  CActivityMappingData activityMappingData;
  CActivityConfigData activityConfigData;
  CSerialChargegift holidayChargegift;
  CSerialChargegift serialChargegift;
  CSerialChargegift silverCostGift;
  CSerialChargegift yuanbaoCostGift;
  CSerialChargegift singleChargegift;
  CSerialChargegift foundationGift;
  CMerchantConfigData merchantConfigData;
  CLotteryActivityData lotteryActivityData;
  CBusinessSkillBaseData businessSkillBaseData;
  CBusinessSkillRoleData businessSkillRoleData;
  CBusinessSkillLearnData businessSkillLearnData;
  CGHExerciseRoomData gHExerciseRoomData;
  CBusinessVipData businessVipData;
  CEquipSuitData equipSuitData;
  MonthSignData monthSignData;
  CWelfareInfoData welfareInfoData;
  HeartDemonsBattleData heartDemonsBattleData;
  HeartPracticeData heartPracticeData;
  MammonsData mammonsData;
  RedPackData redPackData;
  PrimordialSpiritData primordialSpiritData;
  ReincarnationGuanKaData reincarnationGuanKaData;
  ResetReincarnationGKData resetReincarnationGKData;
  ReinResetChapterData reinResetChapterData;
  BattleSkillEffectData battleSkillEffectData;
  HelpAnnounceData helpAnnounceData;
  CMissionDropInfoList missionDropInfoList;

  // Nobody reads these yet.
  CStoryTalkBaseDataList storyTalkBaseDataList;
  CEquipXilianBaseData equipXilianBaseData;
  CHeroCGData heroCGData;
  CHeroTuPoData heroTuPoData;
  CShopDuiHuanData shopDuiHuanData;
  CMonthRewardBaseData monthRewardBaseData;
  CFirstChargeBaseData firstChargeBaseData;
  CVipBeforePrice vipBeforePrice;
  CStoryIntroData storyIntroData;
  CHolidayGiftData holidayGiftData;
  CGrowGiftBaseData growGiftBaseData;
  CGonggaoData gonggaoData;  // no file fills it

 private:
  void ReadTxtData();

  bool loaded_ = false;
};
inline CGameDataManager& tables() { return *CGameDataManager::Instance; }

}  // namespace Halvorn
